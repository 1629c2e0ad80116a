import { ref } from "vue";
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

  const playCamera = () =>
    busily(async () => {
      const picture = await pickPicture();
      if (!picture) return;
      const found = await readPicture(picture.base64).catch(() => undefined);
      if (found?.list.length) text.value = [...linesOf(text.value), ...found.list].join("\n");
      else showToast(found ? messages.none : messages.failed);
    });
  return { text, busy, busily, playCamera };
}
