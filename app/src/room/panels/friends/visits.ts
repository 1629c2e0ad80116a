import type { FriendEntry, LeaderboardPreview, SocialLayout, SocialPet, SocialRoomReply } from "@velmo/protocol";
import { computed, shallowReactive } from "vue";
import { sentenceOf } from "../../../core/mistakes";
import type { Company, Friend } from "../../view";
import type { requestHost, HostError } from "../../host";

export type Visits = ReturnType<typeof createVisits>;

/** What visits need of the room around them. */
export type Home = {
  ask: typeof requestHost;
  account(): string | undefined;
  level(): number;
  /** The page is hidden, or she is in the shop: nobody looks at the room. */
  isAway(): boolean;
  /** Nothing until this phone knows how her room looks. */
  ownLayout(): SocialLayout | undefined;
  /** Takes over the room that the server has kept for her, on a phone that has none. */
  restoreLayout(kept?: SocialLayout): void;
  /** She went there herself and has arrived. */
  arrived(): void;
  /** That door is closed to her, or she couldn't get there: she is at home again. */
  failed(message: string): void;
};

const asFriend = (code: string, { stage, ...wears }: SocialPet): Friend => ({ code, level: stage, wears });

/**
 * Who is where: her duck at a friend's, friends' ducks with her, or a room of the board that she only looks at. Every
 * exchange with the server says where she is and how her own room looks, if that is new, and answers who else is there.
 */
export function createVisits({ ask, account, level, isAway, ownLayout, restoreLayout, arrived, failed }: Home) {
  const state = shallowReactive({
    /** Whom she is visiting. */
    friend: undefined as FriendEntry | undefined,
    /** The room she is in, from the first answer on. */
    reply: undefined as SocialRoomReply | undefined,
    preview: undefined as LeaderboardPreview | undefined,
  });
  let isAsking = false;
  /** The last layout that the server has confirmed, with its account. */
  let told = "";
  const layoutNow = () => {
    const layout = ownLayout();
    return { layout, print: layout ? `${account()} ${JSON.stringify(layout)}` : "" };
  };

  async function exchange(isHerStep = false) {
    const [mine, friend] = [account(), state.friend];
    if (isAsking || !mine || state.preview || (friend && level() < 2)) return;
    const isStill = () => mine === account() && friend === state.friend;
    const { layout, print } = layoutNow();
    const isNew = print !== told;
    isAsking = true;
    try {
      const reply = await ask("social-room", { ...(friend && { code: friend.code }), ...(isNew && { layout }) });
      if (mine !== account()) return;
      if (isNew) told = print;
      if (!friend && !layout) restoreLayout(reply.home?.layout);
      if (!isStill() || state.preview) return;
      state.reply = reply;
      if (isHerStep && friend) arrived();
    } catch (error) {
      // A lost network comes back; a friend who has ended it doesn't.
      if (!friend || !isStill() || !(isHerStep || (error as HostError).isRefusal)) return;
      leave();
      failed(sentenceOf(error));
    } finally {
      isAsking = false;
      // She has gone on meanwhile, is somebody else, or has moved a chair.
      if (!isStill()) void exchange(!!state.friend);
      else syncLayout(print);
    }
  }

  /** After whatever may have changed her room. */
  function syncLayout(known = told) {
    const { print } = layoutNow();
    if (print && print !== known && print !== told) void exchange();
  }

  function leave() {
    Object.assign(state, { friend: undefined, reply: undefined });
  }
  function move(friend?: FriendEntry) {
    leave();
    state.friend = friend;
    void exchange(!!friend);
  }

  return {
    state,
    /** Every 15 s, and when she looks again. */
    tick: () => (isAway() ? undefined : exchange()),
    visit: (friend: FriendEntry) => move(friend),
    goHome: () => state.friend && move(),
    syncLayout: () => syncLayout(),
    /** Shows a room of the board, or with nothing her own again. */
    look(preview?: LeaderboardPreview) {
      state.preview = preview;
      if (!preview) void exchange();
    },
    /** Another learner has signed in. */
    reset() {
      Object.assign(state, { preview: undefined });
      told = "";
      move();
    },
    /** Whom the picture shows besides him. */
    company: computed((): Company => {
      const { friend, reply, preview } = state;
      if (preview)
        return { host: { ...asFriend(preview.id, preview.layout.pet), room: preview.layout }, preview: true };
      const guests = reply?.visitors.map(({ code, pet }) => asFriend(code, pet)) ?? [];
      const home = friend && reply?.home;
      return { guests, ...(home && { host: { ...asFriend(home.code, home.pet), room: home.layout } }) };
    }),
    /** Whom treats are for: without a code until his room has answered. */
    target: computed(() => {
      const { friend, reply } = state;
      if (!friend) return undefined;
      return reply?.home ? { code: friend.code, stage: reply.home.pet.stage } : {};
    }),
    banner: computed(() => {
      const { friend, reply } = state;
      const guests = reply?.visitors.length ?? 0;
      if (!friend) return guests ? `${guests} 位好友正在小屋做客` : "";
      const name = reply?.home?.name || friend.name;
      return reply ? `正在 ${name} 串门 · ${guests + 1} 位客人` : `正在前往 ${name}…`;
    }),
  };
}
