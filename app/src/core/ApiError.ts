import { Hitch } from "../platform/hitch";
/** A call that the server refused, or that never reached it (-1, or the HTTP status). */
export class ApiError extends Hitch {
  readonly code: number;
  constructor(code: number, message?: string, cause?: unknown) {
    super(message || (code === 1001 ? "操作成功!" : "系统异常❌︎!"), { cause });
    this.code = code;
  }
  /** The server said no, with a sentence for the learner. */
  get isRefusal() {
    return this.code === 4000;
  }
  /** It was waited for long enough. */
  get isLate() {
    return this.cause instanceof DOMException && this.cause.name === "TimeoutError";
  }
  /** Somebody has to sign in first; the login page says so by itself. */
  get isNeedLogin() {
    return this.code === 9666;
  }
}

export const NEED_LOGIN_ERROR = new ApiError(9666, "请先登录");
