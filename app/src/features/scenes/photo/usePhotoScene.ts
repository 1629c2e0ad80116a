/*
 * Runs the photo page as a small state machine: the history list, waiting for the server, an
 * error, or a scene on view. `make` does the waiting for both a new analysis and a retried block,
 * and puts its result in `scene`. A fresh scene is a draft on the server until it is saved, so the
 * ways of giving one up also discard it there. The counter `newest` ties the steps together:
 * whoever raises it makes answers still on their way outdated.
 */
import type { PhotoScene, PhotoSceneBlock, PhotoSceneHistoryItem } from "@velmo/protocol";
import { onScopeDispose, ref, shallowRef } from "vue";
import { ApiError } from "../../../core/ApiError";
import {
  analyzePhotoScene,
  discardPhotoScene,
  getScenePhoto,
  listPhotoScenes,
  removePhotoScene,
  retryPhotoSceneBlock,
  savePhotoScene,
} from "../../../core/calls/scenes";
import { noteMistake } from "../../../core/mistakes";
import { showMessageToast } from "../../../core/showMessageToast";
import { useLoad } from "../../../core/useLoad";
import { confirmDialog, showToast } from "../../../platform/dialogs";
import { pickPicture } from "../../../platform/pictures";
import { confirmExit } from "../../../ui/exitGuard";
import { upgradePhotoSceneRecord } from "./records";

const longestSide = 1280;

/** What the server is at, by how long she has waited: it answers once, with everything. */
const stations = [
  { afterMs: 0, text: "正在看懂照片里的场景…" },
  { afterMs: 900, text: "正在整理重点单词和位置…" },
  { afterMs: 2600, text: "正在生成场景例文和实用对话…" },
];
/**
 * Added to the messages of each wait, after ten seconds.
 */
const queue = { afterMs: 10_000, text: "现在拍照的人有点多，请再等一会儿…" };

const retryLabels: Record<PhotoSceneBlock, string> = {
  objects: "重新识别物品",
  passage: "重新生成例文",
  dialogue: "重新生成对话",
};
export const retryBlockLabel = (block: PhotoSceneBlock) => retryLabels[block];

/** Her photos with their English: the list, one that is being looked at, and one that is open. */
export function usePhotoScene() {
  const state = ref<"history" | "analyzing" | "error" | "preview">("history");
  const history = useLoad(listPhotoScenes);
  // Shallow, so only replacing the whole scene is noticed; changing a field inside it would not
  // redraw anything.
  const scene = shallowRef<PhotoScene>();
  /** Its photo, as a "data:" address. */
  const photo = ref("");
  const failure = ref("");
  /** Another try with the same photo would fail as well. */
  const needsAnother = ref(false);
  const progress = ref("");
  const isSaving = ref(false);
  /** She may have left, or taken another photo, before an answer comes. */
  let newest = 0;
  // Leaving the page outdates a pending request, as a new one would.
  onScopeDispose(() => newest++);
  let madeAnew: PhotoSceneBlock | undefined;

  // A saved scene may still carry its `draftId`; the `savedId` is what ends its being a draft.
  const isDraft = () => Boolean(scene.value?.draftId && !scene.value.savedId);
  // Nobody waits for the discarding, and a failure is only noted, so it can't hold up the page.
  const drop = (draftId?: string) => draftId && void discardPhotoScene({ draftId }).catch(noteMistake);

  async function make(says: typeof stations, failed: string, ask: () => Promise<PhotoScene>) {
    const mine = ++newest;
    const timers = [...says, queue].map(({ afterMs, text }) => setTimeout(() => (progress.value = text), afterMs));
    // Set at once, since even a timer of 0 ms runs later and the text of the last wait would show
    // until then.
    progress.value = says[0]!.text;
    state.value = "analyzing";
    try {
      const made = await ask();
      // The answer came too late to be shown, but the server has made a draft for it, which is
      // given back here.
      if (mine !== newest) return drop(made.draftId);
      scene.value = made;
      state.value = "preview";
    } catch (error) {
      // Only an `ApiError` leads to the error state; anything else goes on to the caller.
      if (!(error instanceof ApiError)) throw error;
      if (mine !== newest) return;
      failure.value = error.message || failed;
      needsAnother.value = error.isRefusal;
      state.value = "error";
    } finally {
      // Runs after the early returns too, so a wait that is over can't change the progress text
      // any more.
      timers.forEach(clearTimeout);
    }
  }
  function analyze() {
    // The old draft has to go before `scene` is cleared, since its id is read from there.
    if (isDraft()) drop(scene.value?.draftId);
    scene.value = undefined;
    return make(stations, "场景生成失败，请换张照片重试", () => analyzePhotoScene({ image: photo.value }));
  }

  async function pick() {
    const picture = await pickPicture({ longestSide });
    // Only `undefined` brings the message; another empty result ends without a word.
    if (!picture) return picture === undefined && showToast("没有选择照片");
    photo.value = `data:image/jpeg;base64,${picture.base64}`;
    return analyze();
  }

  async function close() {
    // Without this an answer still on its way would bring the preview back over the list.
    newest++;
    scene.value = undefined;
    photo.value = "";
    state.value = "history";
  }

  return {
    state,
    history,
    scene,
    photo,
    failure,
    needsAnother,
    progress,
    isSaving,
    isDraft,
    analyze,
    pick,
    async startNew() {
      const isAgreed = await confirmDialog({
        title: "生成场景英语",
        text: "照片将上传用于识别物品并生成双语例文和对话。只有点击“保存场景”后才会加入你的场景记录。是否继续？",
        confirm: "继续",
      });
      if (isAgreed) await pick();
    },
    retry(block: PhotoSceneBlock) {
      madeAnew = block;
      // Unlike `analyze`, this leaves the present scene in place while it waits. If it fails, the
      // draft is still there to go back to or to try again.
      return make([{ afterMs: 0, text: retryBlockLabel(block) }], `${retryBlockLabel(block)}失败，请稍后重试`, () =>
        retryPhotoSceneBlock({ draftId: scene.value!.draftId!, retryBlock: block }),
      );
    },
    /** What she has had made anew, to be shown once. */
    takeMadeAnew() {
      const block = madeAnew;
      madeAnew = undefined;
      return block;
    },
    /** The small picture stands there until the whole one has come. */
    async open(item: PhotoSceneHistoryItem) {
      const { id, pic } = item;
      // If she opens another item before the whole picture comes, the numbers differ and the late
      // picture is ignored.
      const mine = ++newest;
      scene.value = upgradePhotoSceneRecord(item);
      photo.value = pic;
      state.value = "preview";
      const whole = await getScenePhoto({ id });
      if (mine === newest) photo.value = whole.pic;
    },
    async save() {
      const draft = scene.value;
      // Leaves out scenes without a draft, those already saved, and a second tap during the first
      // save.
      if (!draft?.draftId || !isDraft() || isSaving.value) return;
      isSaving.value = true;
      try {
        const { id } = await savePhotoScene({ draftId: draft.draftId });
        // With its `savedId` the scene is no longer a draft, so `leave` neither asks about it nor
        // discards it.
        scene.value = { ...draft, savedId: id };
        showToast("场景已保存", "success");
        await history.load();
      } catch (error) {
        showMessageToast(error);
      } finally {
        isSaving.value = false;
      }
    },
    async remove({ id }: PhotoSceneHistoryItem) {
      if (!(await confirmDialog({ title: "删除场景", text: "删除后不能恢复，确认继续吗？", danger: true }))) return;
      try {
        await removePhotoScene({ id });
      } catch (error) {
        noteMistake(error);
        return showToast("删除失败，请重试");
      }
      await history.load();
    },
    /** Back to the list. An unsaved scene is asked about first. */
    async leave() {
      // Leaving during a save could discard the very draft that is being saved.
      if (isSaving.value) return;
      if (isDraft()) {
        // When she decides to stay, the preview is shown even if she came from the error state,
        // because the draft is still in `scene`.
        if (!(await confirmExit("scene"))) return void (state.value = "preview");
        drop(scene.value?.draftId);
      }
      await close();
    },
  };
}
export type PhotoSceneStudy = ReturnType<typeof usePhotoScene>;
