import { wish } from "../../../core/wish";
import { showToast } from "../../../platform/dialogs";
import { buildFavoritePracticeSave } from "../../../study/favoriteSentences";
import { openRecording } from "../../speech";
import { openWord } from "../../words";
import type { ReaderLine, ReaderText } from "./readerText";

/** The heart of a line, on or off. */
export async function favour(of: ReaderText, line: ReaderLine) {
  try {
    await wish(line, "favoriteFlag", line.favoriteFlag ? 0 : 1, (flag) => of.favour(line, flag ? 1 : 0));
  } catch (error) {
    if (!of.favourFailure) throw error;
    showToast(of.favourFailure);
  }
}

/** She reads a line aloud herself; the score stays with it. */
export function record(of: ReaderText, line: ReaderLine) {
  const earlier = line.scoreInfo ? (JSON.parse(line.scoreInfo) as object) : undefined;
  openRecording(
    { sentence: line.english, showCollectAction: false, keepRecording: true, scoreInfo: earlier },
    {
      onWordClick: openWord,
      async onResult(score) {
        const { favoriteFlag: _, ...practice } = buildFavoritePracticeSave(score);
        line.scoreInfo = practice.scoreInfo;
        const isSaved = await of.saveScore!(line, practice).then(
          () => true,
          () => false,
        );
        showToast(isSaved ? "评测结果已保存" : "成绩保存失败，本次结果仍可查看");
      },
    },
  );
}
