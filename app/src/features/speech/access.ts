import { checkSpeechEvaluation } from "../../core/calls/speech";
import { requestRecordPermission } from "../../platform/permissions";

/** "type_test" is a single word. Fails when the server refuses or can't be reached. */
export async function getRecordEvalAccess(evalType: "type_test" | "type_sentence") {
  await checkSpeechEvaluation({ evalType });
  return (await requestRecordPermission()) ? "allowed" : "permission-denied";
}
