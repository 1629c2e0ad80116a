import type { FriendEntry, FriendsReply, PetActions } from "@velmo/protocol";
import { computed, ref, shallowRef } from "vue";
import { Hitch } from "../../../platform/hitch";
import type { requestHost } from "../../host";

export type Friends = ReturnType<typeof createFriendList>;

/**
 * Six letters or digits, or the sixteen hexadecimal ones of older invitations: as she has it from a friend, with spaces,
 * in the wide letters of a Chinese keyboard, or with the words around it.
 */
export function codeIn(typed: string) {
  const code = typed.normalize("NFKC").replace(/[^0-9a-z]/gi, "");
  return /^([0-9a-z]{6}|[0-9a-f]{16})$/i.test(code) ? code.toUpperCase() : undefined;
}

/** Her code and her friends. `learner` is "" until he has hatched: before that nobody asks for either. */
export function createFriendList(
  ask: typeof requestHost,
  learner: () => string,
  changed: { friends(list: FriendEntry[]): void; deeds(): void; coins(reward?: number): void },
) {
  const reply = shallowRef<FriendsReply>();
  /** Whose list that is. */
  const owner = ref("");
  const isBusy = ref(false);
  /** Counts up with everything that changes the list: a load that began before says what was. */
  let edition = 0;
  let loading: { edition: number; learner: string; done: Promise<void> } | undefined;

  function show(now: FriendsReply, of: string) {
    reply.value = now;
    owner.value = of;
    changed.friends(now.friends);
  }

  async function load() {
    const mine = { edition, learner: learner() };
    if (!mine.learner || isBusy.value) return;
    if (loading?.edition === edition && loading.learner === mine.learner) return loading.done;
    const done = ask("friends", {}).then((now) => {
      if (mine.learner === learner() && now.referralReward) changed.coins(now.referralReward);
      if (mine.edition === edition && mine.learner === learner()) show(now, mine.learner);
    });
    loading = { ...mine, done };
    const over = () => loading?.done === done && (loading = undefined);
    done.then(over, over);
    return done;
  }

  /** One at a time. Answers with nothing when another learner has come meanwhile. */
  async function change<Action extends "friend-request" | "friend-answer" | "nickname">(
    action: Action,
    body: PetActions[Action]["body"],
  ): Promise<PetActions[Action]["value"] | undefined> {
    const mine = learner();
    if (!mine || isBusy.value) throw new Hitch("好友资料正在同步，请稍后再试");
    edition++;
    isBusy.value = true;
    try {
      const now = await ask(action, body);
      if (mine !== learner()) return;
      show(now, mine);
      changed.deeds();
      return now;
    } finally {
      isBusy.value = false;
    }
  }

  return {
    /** Nothing while another learner's list is the last that came. */
    list: computed(() => (owner.value && owner.value === learner() ? reply.value : undefined)),
    isBusy,
    load,
    /** Answers how many coins it brought, and whose code it was. */
    async add(typed: string) {
      const code = codeIn(typed);
      if (!code) throw new Hitch("请输入 6 位好友码");
      const now = await change("friend-request", { code });
      const reward = now?.referralReward ?? 0;
      if (reward) changed.coins();
      return { reward, friend: now?.friends.find((friend) => friend.code === code) };
    },
    callMe: (name: string) => change("nickname", { name }),
    async answer({ code }: FriendEntry, accept: boolean) {
      if ((await change("friend-answer", { code, accept })) && accept) changed.coins();
    },
  };
}
