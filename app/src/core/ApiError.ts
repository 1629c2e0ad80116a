/** A call that the server refused, or that never reached it. */
export class ApiError extends Error {
  readonly code: number;
  constructor(code: number, message?: string) {
    super(message || (code === 1001 ? "操作成功!" : "系统异常❌︎!"));
    this.code = code;
  }
  get isNeedLogin() {
    return this.code === 9666;
  }
}
