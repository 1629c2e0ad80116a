import type { FriendsReply } from "@velmo/protocol";
import { isNameless } from "../areas/accounts/accounts.ts";
import { boardPage, like, previewOf } from "../areas/friends/board.ts";
import { answerFriend, askFriend, friendsOf, friendWith } from "../areas/friends/friendships.ts";
import { codeOf, keepLayout } from "../areas/friends/homes.ts";
import { referralNews, rewardFirstCode } from "../areas/friends/referrals.ts";
import { report } from "../areas/friends/reports.ts";
import { goHome, homeOf, noteTreat, visit, visitorsOf } from "../areas/friends/visits.ts";
import { careOf, petOf, roomState } from "../areas/pet/pet.ts";
import { useForFriend } from "../areas/pet/use.ts";
import type { Queries } from "../database/migrate.ts";
import { Refusal } from "../http/refusal.ts";
import { describe, msAText } from "./accounts.ts";
import { once } from "./shared/once.ts";
import type { Server } from "./shared/server.ts";
import { sameAccount } from "./pet.ts";

const friendsReply = async (db: Queries, accountId: number): Promise<FriendsReply> => ({
  code: await codeOf(db, accountId),
  friends: await friendsOf(db, accountId),
  isNameless: await isNameless(db, accountId),
});

export function petFriendRoutes({ call }: Server) {
  call("/kq/seed/zolu/friends", async ({ db, learner }) => ({
    ...(await friendsReply(db, learner.id)),
    referralReward: await referralNews(db, learner.id),
  }));
  call("/kq/seed/zolu/nickname", ({ db, learner, body }) =>
    db.transaction(async (turn) => {
      await describe(turn, learner, { nickname: body.name });
      return friendsReply(turn, learner.id);
    }),
  );

  call("/kq/seed/zolu/friend-request", async ({ db, learner, body, now }) => {
    const { level } = await db.transaction((turn) => petOf(turn, learner.id, now));
    if (level < 2) throw new Refusal("破壳后才能加好友");
    return db.transaction(async (turn) => {
      const friendId = await askFriend(turn, learner.id, body.code, now);
      const referralReward = await rewardFirstCode(turn, learner.id, friendId, now);
      return { ...(await friendsReply(turn, learner.id)), referralReward };
    });
  });

  call("/kq/seed/zolu/friend-answer", ({ db, learner, body, now }) =>
    db.transaction(async (turn) => {
      await answerFriend(turn, learner.id, body.code, body.accept, now);
      return friendsReply(turn, learner.id);
    }),
  );

  call("/kq/seed/zolu/social-room", async ({ db, learner, body, now }) => {
    if (body.layout) await keepLayout(db, learner.id, body.layout);
    const hostId = body.code ? await friendWith(db, learner.id, body.code) : learner.id;
    const [visitors, home] = await Promise.all([
      visitorsOf(db, hostId, learner.id, now),
      homeOf(db, hostId),
      body.code ? visit(db, learner.id, hostId, now) : goHome(db, learner.id),
    ]);
    return { visitors, home };
  });

  call("/kq/seed/zolu/social-use", (ask) => {
    const { learner, body, now } = ask;
    sameAccount(learner, body.account);
    return once(
      ask,
      body.requestId,
      async (turn) => {
        const friend = await friendWith(turn, learner.id, body.code);
        const used = await useForFriend(turn, { payer: learner.id, friend }, body, now);
        if (used.used) await noteTreat(turn, learner.id, body.item, now);
        return { friend, used };
      },
      async (turn, { friend, used }) => {
        const pet = await petOf(turn, friend, now);
        const recipient = { care: careOf(pet), stage: Math.min(pet.level, 3) };
        return { ...(await roomState(turn, learner.id, now)), ...used, recipient };
      },
    );
  });

  call("/kq/seed/zolu/leaderboard", ({ db, learner, body }) => boardPage(db, learner.id, body.offset));
  call("/kq/seed/zolu/leaderboard-preview", ({ db, learner, body }) => previewOf(db, learner.id, body.id));
  call("/kq/seed/zolu/leaderboard-like", ({ db, learner, body }) => like(db, learner.id, body));
  call("/kq/seed/zolu/report", ({ db, learner, body, now, request }) => {
    request.spend(msAText);
    return report(db, learner.id, body.id, now);
  });
}
