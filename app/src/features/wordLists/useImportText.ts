import { ref } from "vue";
import { ApiError } from "../../core/ApiError";
import { showToast } from "../../platform/dialogs";
import { pickPicture } from "../../platform/pictures";

export const linesOf = (written: string) =>
  written
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean);

/** What a learner types, pastes or photographs before it goes into a book. `readPicture` gives the lines of a photo. */
export function useImportText(
  readPicture: (image: string) => Promise<{ list: string[] }>,
  messages: { none: string; failed: string },
) {
  const text = ref("");
  const busy = ref(false);

  async function busily(run: () => Promise<unknown>) {
    if (busy.value) return showToast("正在处理...");
    busy.value = true;
    try {
      await run();
    } finally {
      busy.value = false;
    }
  }

  /** Busy only once there is a picture: not every browser says that she has chosen none. */
  async function playCamera() {
    if (busy.value) return showToast("正在处理...");
    const picture = await pickPicture();
    if (!picture) return;
    await busily(async () => {
      try {
        const { list } = await readPicture(picture.base64);
        if (list.length) text.value = [...linesOf(text.value), ...list].join("\n");
        else showToast(messages.none);
      } catch (error) {
        // A refusal says what she can do: come nearer, wait a little.
        showToast(error instanceof ApiError && error.isRefusal ? error.message : messages.failed);
      }
    });
  }
  return { text, busy, busily, playCamera };
}
