import type { SocraticFavorite, SocraticSession } from "@velmo/protocol";
import { onScopeDispose, ref, shallowRef } from "vue";
import { ApiError } from "../../core/ApiError";
import { getTutorCapabilities, getTutorFavorites, getTutorSession, setTutorFavorite } from "../../core/calls/tutor";
import { sentenceOf } from "../../core/mistakes";
import { accountNumber } from "../../core/session";
import { showMessageToast } from "../../core/showMessageToast";
import { showToast } from "../../platform/dialogs";
import { readStored, removeStored, writeStored } from "../../platform/storage";

const owner = () => accountNumber() || "current";
const lastKey = () => `socratic:last:${owner()}`;
/** The visit from a word list on which the last talk was held. */
const visitKey = () => `socratic:visit:${owner()}`;

/**
 * What the page of the tutor knows: the talk as the server holds it, and the one step that is on its way. Whoever comes
 * from a word list brings a lesson of her own; `visit` tells this visit from others, also after a reload.
 */
export function useTutor(visit = "") {
  const session = shallowRef<SocraticSession>();
  const capabilities = shallowRef({ voice: false, assessment: false });
  const favourites = shallowRef<SocraticFavorite[]>([]);
  /** What went wrong last; stays until the next step. */
  const notice = ref("");
  /** What Gronu is doing, while a step is on its way. */
  const caption = ref("");
  const busy = ref(false);
  let isGone = false;
  let isKnown = false;
  onScopeDispose(() => (isGone = true));

  function tell(message: string) {
    notice.value = message;
    showToast(message);
  }

  /** One step at a time; answers whether it was done. `failed` says what went wrong. */
  async function step(run: () => Promise<unknown>, doing = "Gronu正在准备…", failed = tell): Promise<boolean> {
    if (busy.value) return false;
    busy.value = true;
    caption.value = doing;
    notice.value = "";
    try {
      // What the server can do is asked until it has answered once.
      if (!isKnown) {
        capabilities.value = await getTutorCapabilities();
        isKnown = true;
      }
      await run();
      return true;
    } catch (error) {
      if (isGone) return false;
      if (error instanceof ApiError && error.isNeedLogin) return false;
      failed(sentenceOf(error));
      return false;
    } finally {
      busy.value = false;
    }
  }

  /** A reply takes the place of what was shown, unless it is older. */
  function apply(reply: SocraticSession) {
    const isOlder = session.value?.id === reply.id && reply.version < session.value.version;
    if (isGone || isOlder) return;
    session.value = reply;
    writeStored(lastKey(), reply.id);
    writeStored(visitKey(), visit);
  }

  async function open(id: string) {
    apply(await getTutorSession(id));
    favourites.value = await getTutorFavorites(id);
  }

  /** If she wants it, the talk that she left last. */
  const resume = (isWanted: boolean) =>
    step(async () => {
      if (!isWanted) return;
      const last = !visit || readStored(visitKey()) === visit ? readStored(lastKey()) : undefined;
      if (typeof last === "string") await open(last);
    });

  function leave() {
    session.value = undefined;
    favourites.value = [];
    notice.value = "";
    removeStored(lastKey());
  }

  const isFavourite = (sentence: string) =>
    favourites.value.some(({ active, content }) => active && content.text === sentence);
  const favouriteBusy = ref(false);
  async function toggleFavourite(goalId: string, sentence: string) {
    const held = session.value;
    if (favouriteBusy.value || !held) return;
    favouriteBusy.value = true;
    const active = !isFavourite(sentence);
    try {
      const { items } = await setTutorFavorite(held.id, { goalId, kind: "SENTENCE", active, sentence });
      if (isGone || session.value?.id !== held.id) return;
      favourites.value = items;
      showToast(active ? "已收藏" : "已取消收藏", "success");
    } catch (error) {
      if (!(error instanceof ApiError)) throw error;
      if (!isGone) showMessageToast(error.message ? error : "收藏失败，请重试");
    } finally {
      favouriteBusy.value = false;
    }
  }

  return {
    session,
    capabilities,
    favourites,
    notice,
    caption,
    busy,
    tell,
    step,
    apply,
    open,
    resume,
    leave,
    isFavourite,
    favouriteBusy,
    toggleFavourite,
  };
}
export type Tutor = ReturnType<typeof useTutor>;
