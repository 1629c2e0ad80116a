import { callTo } from "../../core/calls/callTo";
import { requestRecordPermission } from "../../platform/permissions";

export const checkSpeechEvaluation = callTo("/kq/seed/word/eval/check");

/** "type_test" is a single word. Fails when the server refuses or can't be reached. */
export async function getRecordEvalAccess(evalType: "type_test" | "type_sentence") {
  await checkSpeechEvaluation({ evalType });
  return (await requestRecordPermission()) ? "allowed" : "permission-denied";
}
