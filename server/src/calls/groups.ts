import { eq } from "drizzle-orm";
import { refuseFaults } from "../areas/accounts/names.ts";
import * as groups from "../areas/groups/groups.ts";
import { postsFor, publish } from "../areas/groups/posts.ts";
import { membersOf, progressInBooks } from "../areas/groups/ranking.ts";
import { taskFor, postSeen } from "../areas/groups/task.ts";
import { studyShownTo } from "../areas/groups/rights.ts";
import { groupMembers, studyGroups } from "../areas/groups/tables.ts";
import { answeredWords } from "../areas/study/checkIn.ts";
import { addDays } from "../areas/study/days.ts";
import { groupIn } from "../areas/groups/rights.ts";
import { studyDay } from "../clock.ts";
import { msToKeep } from "../http/budget.ts";
import { once } from "./shared/once.ts";
import type { Server } from "./shared/server.ts";

const weekBefore = (now: Date) => addDays(studyDay(now), 1 - groups.livelyDays);

export function groupRoutes({ call }: Server) {
  call("/kq/seed/study/group/list/open", async ({ db, learner, now }) => ({
    list: await groups.livelyGroups(db, learner, weekBefore(now), now),
  }));
  call("/kq/seed/study/group/ladder", async ({ db, learner, now }) => ({
    list: await groups.livelyGroups(db, learner, weekBefore(now), now),
  }));
  call("/kq/seed/study/group/list/me", async ({ db, learner, now }) => ({
    list: await groups.joinedGroups(db, learner, weekBefore(now)),
  }));
  call("/kq/seed/study/group/list/mine", async ({ db, learner, now }) => ({
    list: await groups.ledGroups(db, learner, weekBefore(now)),
  }));

  call("/kq/seed/study/group/add", (ask) =>
    once(ask, ask.body.requestId, (db) => groups.createGroup(db, ask.learner, ask.body, ask.now)),
  );
  call("/kq/seed/study/group/update", async ({ db, learner, body }) => {
    await db.transaction((turn) => groups.changeGroup(turn, learner, groupIn(body), body));
    return 1;
  });
  call("/kq/seed/study/group/remove", async ({ db, body }) => {
    const gone = await db
      .delete(studyGroups)
      .where(eq(studyGroups.id, Number(body.groupId)))
      .returning({ id: studyGroups.id });
    return gone.length;
  });
  call("/kq/seed/study/group/add/user", ({ db, learner, body, now }) =>
    groups.joinByCode(db, learner, body.groupCode, now, body.userName),
  );
  call("/kq/seed/study/group/remove/user", ({ db, learner, body }) =>
    groups.takeOut(db, learner, Number(body.groupId), body.userNo || learner.userNo),
  );
  call("/kq/seed/study/group/update/user", async ({ db, learner, body }) => {
    const userName = body.userName.trim();
    if (!userName) return 0;
    refuseFaults(userName, "名字");
    const renamed = await db
      .update(groupMembers)
      .set({ name: userName })
      .where(groups.membership(learner, Number(body.groupId)))
      .returning({ id: groupMembers.accountId });
    return renamed.length;
  });

  call("/kq/seed/study/group/detail", async ({ db, learner, body, now }) => {
    const groupId = Number(body.groupId);
    const { group, ownFlag, inFlag } = await groups.groupRecord(db, learner, groupId);
    const users = await membersOf(db, groupId, studyDay(now), body.showAll === 1);
    const detail = { group, ownFlag, inFlag };
    if (!ownFlag || users.length > groups.aClass) {
      const task = inFlag && !ownFlag ? await taskFor(db, learner.id, now, groupId) : undefined;
      return { ...detail, users, groupBookWords: 0, task };
    }
    const { words, learned } = await progressInBooks(db, groupId);
    return {
      ...detail,
      users: users.map((one) => ({ ...one, ofGroupBooks: learned.get(one.userNo) ?? 0 })),
      groupBookWords: words,
    };
  });
  call("/kq/seed/study/group/detail/user", async ({ db, learner, body, now }) => {
    const today = studyDay(now);
    const words = await answeredWords(db, await studyShownTo(db, learner, body.userNo), today, today);
    const of = (kind: string) => words.filter((one) => one.kind === kind).map(({ word, flag }) => ({ word, flag }));
    return { studyWords: of("new"), reviewWords: of("review") };
  });
  call("/kq/seed/study/group/match", ({ db, now }) => groups.matchOffered(db, studyDay(now)));

  call("/kq/seed/study/group/posts/list", async ({ db, learner, now, body: { groupId, kind, before } }) => {
    const posts = await postsFor(db, learner, { groupId: Number(groupId), kind, before: Number(before ?? 0) }, now);
    if (posts[0]) await postSeen(db, learner.id, Number(groupId), posts[0].id, kind);
    return posts;
  });
  call("/kq/seed/study/group/posts/publish", (ask) => {
    ask.request.spend(msToKeep(ask.body.content) + ask.body.recipients.length);
    return once(ask, ask.body.requestId, (db) => publish(db, ask.body, ask.now));
  });

  call("/kq/seed/word/book/ids", async ({ db, learner, body }) => ({
    list: await groups.booksOfGroups(db, learner, body.bookIds),
  }));
}
