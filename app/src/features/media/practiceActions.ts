/*
 * Turns the state of the player and of her reading into a row of keys. The row is computed, so
 * names, icons and locks follow each change of that state, while the `run` functions hand the work
 * back to the player or the study.
 */
import { computed } from "vue";
import { programmePlayer as player } from "../../study/programme";
import type { IconName } from "../../ui/icons";
import type { Study } from "./useStudy";

/** What can be done with the one line that is heard, below the film and, in the whole screen, on it. */
export type PracticeAction = {
  icon: IconName;
  name: string;
  /** What it says to whoever can't see the rest. */
  label?: string;
  on?: boolean;
  disabled?: boolean;
  /** Stands on the deck anyhow. */
  isMove?: boolean;
  run: () => unknown;
};

export function usePracticeActions(study: Study) {
  const { playing } = player;
  return computed((): PracticeAction[] => {
    const { reading, current, lines } = study;
    const { isBusy, status, hasRecording, isPlayed } = reading;
    const isKept = Boolean(current?.favoriteFlag);
    // One key starts and stops a recording. It stays usable while she records and is locked in the
    // other busy states, where it reads 准备中.
    const recording: Pick<PracticeAction, "icon" | "name"> =
      status === "recording"
        ? { icon: "stop", name: "停止录音" }
        : { icon: "microphone", name: isBusy ? "准备中" : hasRecording ? "重录" : "录音" };
    return [
      {
        icon: "previous-line",
        name: "上句",
        isMove: true,
        disabled: isBusy || playing.line <= 0,
        // `playing.line` counts from 0, so this key is locked at 0 and the one for the next line
        // at `lines.length - 1`: with five lines, from 4 on.
        run: () => player.goTo(playing.line - 1, true),
      },
      {
        icon: "replay",
        name: "重听",
        label: "重听当前句",
        disabled: isBusy,
        run: () => player.goTo(playing.line, true),
      },
      {
        icon: "next-line",
        name: "下句",
        isMove: true,
        disabled: isBusy || playing.line >= lines.length - 1,
        run: () => player.goTo(playing.line + 1, true),
      },
      {
        icon: "loop",
        name: playing.loops ? "循环中" : "循环",
        on: playing.loops,
        disabled: isBusy,
        run: () => player.setLoops(!playing.loops),
      },
      { ...recording, on: isBusy, disabled: isBusy && status !== "recording", run: reading.toggle },
      {
        icon: "sound",
        name: isPlayed ? "停止回听" : "回听",
        on: isPlayed,
        disabled: isBusy || !hasRecording,
        run: reading.replay,
      },
      {
        icon: isKept ? "heart-on" : "heart",
        name: isKept ? "已收藏" : "收藏",
        disabled: !current,
        // The key is locked without a current line, which is what the `!` relies on.
        run: () => study.keepLine(current!),
      },
    ];
  });
}
