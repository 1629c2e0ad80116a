import {
  petActionMs,
  type GuestRoom,
  type MessageFromRoom,
  type MessageToRoom,
  type PetAction,
  type PetActions,
} from "@velmo/protocol";
import { Hitch } from "../../platform/hitch";

/** Why the tab, or the server behind it, didn't do what was asked: a sentence for the learner. */
export class HostError extends Hitch {
  /** The server has said no, and will say so again. Otherwise the same request may come through later. */
  readonly isRefusal: boolean;
  constructor(message: string, isRefusal = false) {
    super(message);
    this.isRefusal = isRefusal;
  }
}

type Waiting = {
  resolve: (value: never) => void;
  reject: (error: HostError) => void;
  timer: ReturnType<typeof setTimeout>;
};
/** The body may be left out where nothing in it is needed. */
type Asked<Action extends PetAction> = object extends PetActions[Action]["body"]
  ? [body?: PetActions[Action]["body"], id?: string]
  : [body: PetActions[Action]["body"], id?: string];

/**
 * The room's end of its talk with the pet tab. `post` sends a message there, and answers whether there is a tab at all;
 * `told` hears what the tab says of its own accord.
 */
export function createBridge(
  post: (message: MessageFromRoom) => boolean,
  told: (message: Exclude<MessageToRoom, { type: "zolu-response" }>) => void = () => {},
) {
  const page = Math.random().toString(36).slice(2);
  let count = 0;
  /** Names a request, a deed or a draw; never the same twice. */
  const nextRequestId = () => `${page}-${++count}`;
  const pendingRequests = new Map<string, Waiting>();

  /** Asks the tab, or the server behind it. Name the request yourself only when you have to speak of it later. */
  function requestHost<Action extends PetAction>(
    action: Action,
    ...[body = {}, id = nextRequestId()]: Asked<Action>
  ): Promise<PetActions[Action]["value"]> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        pendingRequests.delete(id);
        reject(new HostError("小屋服务连接超时，请重试"));
      }, petActionMs(action));
      pendingRequests.set(id, { resolve, reject, timer });
      if (post({ type: "zolu-request", id, action, body } as MessageFromRoom)) return;
      clearTimeout(timer);
      pendingRequests.delete(id);
      // Opened by itself, the page is a room that one may look at.
      if (action === "room") resolve({ guest: true } as GuestRoom);
      else reject(new HostError("请从Velmo单词的Zolu丫页面进入"));
    });
  }

  function zoluReceive(message: MessageToRoom) {
    if (message.type !== "zolu-response") return told(message);
    const waiting = pendingRequests.get(message.id);
    if (!waiting) return; // it was waited for long enough
    clearTimeout(waiting.timer);
    pendingRequests.delete(message.id);
    if ("error" in message && message.error) waiting.reject(new HostError(message.error, message.isRefusal));
    else waiting.resolve(("value" in message ? message.value : undefined) as never);
  }
  return { requestHost, nextRequestId, postToHost: post, zoluReceive };
}
