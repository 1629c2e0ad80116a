import { status } from "@velmo/protocol";

/** A refusal with a sentence for the learner. The HTTP layer alone turns it into a reply. */
export class Refusal extends Error {
  readonly status: number;
  constructor(message: string, code: number = status.refused) {
    super(message);
    this.status = code;
  }
}

export const loginNeeded = () => new Refusal("请先登录", status.loginNeeded);
export const notYours = () => new Refusal("没有权限操作这本书");
