import { refusal } from "@velmo/rules";
import { noteActivity } from "../areas/pet/activity.ts";
import { offerFor } from "../areas/pet/blindBox.ts";
import { products } from "../areas/pet/catalogue.ts";
import { careOf, growthNow, petOf, roomState, unchangedRoom } from "../areas/pet/pet.ts";
import { nameRoom } from "../areas/pet/roomName.ts";
import { buyThing, drawThing } from "../areas/pet/shop.ts";
import { useThing } from "../areas/pet/use.ts";
import { plantTree, treesOf } from "../areas/pet/yard.ts";
import { whenAnswered } from "../areas/study/whenAnswered.ts";
import type { Learner } from "../areas/accounts/learner.ts";
import { Refusal } from "../http/refusal.ts";
import { once } from "./shared/once.ts";
import type { Server } from "./shared/server.ts";

/** A page that was opened for somebody else pays nothing out of this learner's purse. */
export function sameAccount(learner: Learner, account: string) {
  if (account !== learner.userNo) throw new Refusal(refusal("accountChanged"));
}

export function petRoutes({ call, settings }: Server) {
  call("/kq/seed/zolu/catalog", () => Promise.resolve({ guest: true, products, blindBox: offerFor([], 0) }));

  call("/kq/seed/zolu/room", async ({ db, learner, now }) => ({
    ...((await unchangedRoom(db, learner.id, now)) ??
      (await db.transaction((turn) => roomState(turn, learner.id, now)))),
    friendReferralEntryVisible: settings.friendInvites,
  }));

  call("/kq/seed/zolu/purchase", (ask) => {
    const { learner, body, now } = ask;
    sameAccount(learner, body.account);
    return once(
      ask,
      body.requestId,
      (turn) => buyThing(turn, learner.id, body, now),
      (turn) => roomState(turn, learner.id, now),
    );
  });

  call("/kq/seed/zolu/draw", (ask) => {
    const { learner, body, now } = ask;
    sameAccount(learner, body.account);
    return once(
      ask,
      body.requestId,
      (turn) => drawThing(turn, learner.id, body, now),
      async (turn, prize) => ({ ...(await roomState(turn, learner.id, now)), prize }),
    );
  });

  call("/kq/seed/zolu/use", (ask) => {
    const { learner, body, now } = ask;
    sameAccount(learner, body.account);
    return once(
      ask,
      body.requestId,
      (turn) => useThing(turn, learner.id, body, now),
      async (turn, used) => ({ ...(await roomState(turn, learner.id, now)), ...used }),
    );
  });

  call("/kq/seed/zolu/rename", ({ db, learner, body, now }) =>
    db.transaction(async (turn) => {
      await nameRoom(turn, learner.id, body.name, now);
      return roomState(turn, learner.id, now);
    }),
  );

  call("/kq/seed/zolu/activity", (ask) => {
    const { learner, body, now } = ask;
    sameAccount(learner, body.account);
    const occurredMs = whenAnswered(body.occurredMs, ask.request.headers.timestamp, now).getTime();
    return once(
      ask,
      body.eventId,
      (turn) => noteActivity(turn, learner.id, { ...body, occurredMs }, now),
      async (turn, earned) => {
        const pet = await petOf(turn, learner.id, now);
        return { eventId: body.eventId, growth: growthNow(pet, now), care: careOf(pet), ...earned };
      },
    );
  });

  call("/kq/seed/zolu/yard", ({ db, learner }) => treesOf(db, learner.id));
  call("/kq/seed/zolu/plant", ({ db, learner, body, now }) =>
    db.transaction((turn) => plantTree(turn, learner.id, body.plot, now)),
  );
}
