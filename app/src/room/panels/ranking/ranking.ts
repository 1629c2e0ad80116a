import type { LeaderboardEntry, LeaderboardPage, LeaderboardPreview } from "@velmo/protocol";
import { computed, reactive } from "vue";
import { sentenceOf } from "../../../core/mistakes";
import type { requestHost } from "../../host";

type Look = (preview?: LeaderboardPreview) => void;

/** The board, page by page, and the room of whoever she looks at. `look` shows such a room, or hers again. */
export function createRanking(ask: typeof requestHost, account: () => string | undefined, look: Look) {
  const state = reactive({
    isOpen: false,
    /** Nothing until the first page is there. */
    mine: undefined as LeaderboardPage["mine"] | undefined,
    entries: [] as LeaderboardEntry[],
    next: undefined as number | undefined,
    isLoading: false,
    message: "",
    preview: undefined as LeaderboardPreview | undefined,
    previewMessage: "",
    isLiking: false,
  });
  /** Counts up when she closes the board or somebody else signs in: late answers are dropped. */
  let turn = 0;
  /** Whose board it is; nobody's while her room is still on its way. */
  let reader: string | undefined;

  async function oneAtATime(message: string, run: (isStill: () => boolean) => Promise<void>) {
    if (state.isLoading || !state.isOpen) return;
    const mine = turn;
    const isStill = () => mine === turn;
    Object.assign(state, { isLoading: true, message });
    try {
      await run(isStill);
      if (isStill()) state.message = "";
    } catch (error) {
      if (isStill()) state.message = sentenceOf(error);
    } finally {
      if (isStill()) state.isLoading = false;
    }
  }

  const more = () =>
    oneAtATime("正在加载…", async (isStill) => {
      const offset = state.next;
      if (offset === undefined) return;
      const page = await ask("leaderboard", { offset });
      if (!isStill()) return;
      if (!offset) Object.assign(state, { mine: page.mine, entries: [] });
      // Who has climbed since the last page would stand there twice.
      const known = new Set(state.entries.map(({ id }) => id));
      state.entries.push(...page.entries.filter(({ id }) => !known.has(id)));
      state.next = page.nextOffset;
    });

  function open() {
    if (state.isOpen || state.preview) return;
    turn++;
    reader = account();
    const next = reader === undefined ? undefined : 0;
    Object.assign(state, { isOpen: true, mine: undefined, entries: [], isLoading: false, message: "", next });
    if (reader !== undefined) void more();
  }
  function close() {
    turn++;
    Object.assign(state, { isOpen: false, isLoading: false });
  }

  const openRoom = ({ id }: LeaderboardEntry) =>
    oneAtATime("正在打开…", async (isStill) => {
      const preview = await ask("leaderboard-preview", { id });
      if (!isStill()) return;
      Object.assign(state, { preview, previewMessage: "", isOpen: false });
      look(preview);
    });
  function closeRoom(isBack = true) {
    if (!state.preview) return;
    Object.assign(state, { preview: undefined, isOpen: isBack });
    look();
  }

  async function like(kind: "pet" | "room") {
    const { preview } = state;
    if (!preview || preview.self || state.isLiking) return;
    const mine = account();
    Object.assign(state, { isLiking: true, previewMessage: "" });
    try {
      const liked = !(kind === "pet" ? preview.likedPet : preview.likedRoom);
      const now = await ask("leaderboard-like", { id: preview.id, kind, liked });
      if (mine !== account()) return;
      if (state.preview?.id === now.id) state.preview = now;
      const entry = state.entries.find(({ id }) => id === now.id);
      if (entry) Object.assign(entry, { name: now.name, level: now.level, likes: now.likes });
    } catch (error) {
      if (state.preview?.id === preview.id) state.previewMessage = sentenceOf(error);
    } finally {
      state.isLiking = false;
    }
  }

  return {
    state,
    open,
    close,
    more,
    openRoom,
    closeRoom,
    like,
    /** Another learner has signed in, or it has turned out who she is. */
    reset() {
      const isAwaited = state.isOpen && reader === undefined;
      closeRoom(false);
      close();
      if (isAwaited) open();
    },
    myPlace: computed(() => {
      if (!account()) return "登录后查看";
      const { mine, isLoading, message } = state;
      if (mine) return `第 ${mine.rank} 名 · ${mine.level}级`;
      if (mine === null) return "暂无排名";
      return message && !isLoading ? "暂时查不到" : "正在查询";
    }),
  };
}
