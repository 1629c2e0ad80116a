import { promptDialog, type Prompt } from "../platform/dialogs";
import { hasToken } from "./session";
import { reportFailure } from "./showMessageToast";

/** Asks again, with what she typed, until `save` says that it is stored or she thinks better of it. */
export async function promptAndSave(question: Prompt, save: (typed: string) => Promise<boolean>) {
  let value = question.value;
  do {
    value = await promptDialog({ ...question, value });
    if (value === undefined) return;
    try {
      if (await save(value)) return;
    } catch (error) {
      reportFailure(error);
    }
  } while (hasToken());
}
