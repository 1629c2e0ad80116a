import { and, eq, gt } from "drizzle-orm";
import { studyDay } from "../../clock.ts";
import type { Queries } from "../../database/migrate.ts";
import type { Learner } from "../accounts/learner.ts";
import { wishes, wishInvitations } from "../accounts/tables.ts";
import { studyDays } from "./tables.ts";

/** Whoever knows the app for so many days of study has something to wish for. */
const daysOfStudy = 30;
const monthOf = (now: Date) => studyDay(now).slice(0, 7);
type Invitation = { month: string; requestId: string };

/** The month for which a learner may be asked what she wishes for, unless she has been asked or has just told us. First comes the day's work. */
export async function monthToAsk(db: Queries, { id }: Learner, now: Date) {
  const month = monthOf(now);
  const wasAsked = and(eq(wishInvitations.accountId, id), eq(wishInvitations.month, month));
  if (await db.$count(wishInvitations, wasAsked)) return undefined;
  const lately = new Date(now.getTime() - 30 * 86_400_000);
  if (await db.$count(wishes, and(eq(wishes.accountId, id), gt(wishes.sentAt, lately)))) return undefined;
  const hers = eq(studyDays.accountId, id);
  if (!(await db.$count(studyDays, and(hers, eq(studyDays.day, studyDay(now)))))) return undefined;
  return (await db.$count(studyDays, hers)) >= daysOfStudy ? month : undefined;
}

const invitation = ({ id }: Learner, { month, requestId }: Invitation) =>
  and(eq(wishInvitations.accountId, id), eq(wishInvitations.month, month), eq(wishInvitations.requestId, requestId));

/** Of her phones the first that claims the month shows the question. */
export async function claimInvitation(db: Queries, learner: Learner, wish: Invitation, now: Date) {
  if (wish.month !== monthOf(now)) return false;
  await db
    .insert(wishInvitations)
    .values({ accountId: learner.id, month: wish.month, requestId: wish.requestId })
    .onConflictDoNothing();
  return (await db.$count(wishInvitations, invitation(learner, wish))) > 0;
}

export const cancelInvitation = (db: Queries, learner: Learner, wish: Invitation) =>
  db.delete(wishInvitations).where(invitation(learner, wish));
