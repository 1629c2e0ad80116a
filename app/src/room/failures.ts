import { Hitch } from "../platform/hitch";
import { postToHost } from "./host";
import { showFailure } from "./page";

/** The app has the way to the server's log. */
export function hearMistake(error: unknown) {
  console.error(error);
  const { message, stack } = error instanceof Error ? error : new Error(String(error));
  postToHost({ type: "zolu-mistake", message, stack });
}

/** Where every failure in his room ends that nobody caught: she is told what she can understand. */
export const fail = (error: unknown) => (error instanceof Hitch ? showFailure(error) : hearMistake(error));
