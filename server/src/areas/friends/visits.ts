import type { SocialLayout, SocialPet, SocialRoomReply } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { givenName, shownName, type GivenName } from "../accounts/names.ts";

/** Phones in a room ask every 15 s. One that has missed that twice has gone, and the others see it a moment later. */
const stayMs = 40_000;

type Shown = { level: number; layout: SocialLayout | null };
/** As others see him: how old he is says the server, what he wears his own phone. */
export const shownPet = ({ level, layout }: Shown): SocialPet => ({
  ...layout?.pet,
  stage: Math.min(level, 3),
});

/** Her duck is in that room from now on, or still. */
export const visit = (db: Queries, guestId: number, hostId: number, now: Date) =>
  prepared(
    db,
    sql`insert into pet_visits as visit (guest_id, account_id, since, seen_at) values (${guestId}, ${hostId}, ${now}, ${now})
      on conflict (guest_id) do update set account_id = excluded.account_id, seen_at = excluded.seen_at,
        gave_at = case when visit.account_id = excluded.account_id then visit.gave_at end,
        since = case when visit.account_id = excluded.account_id then visit.since else excluded.since end`,
  );
/** So that the one who is treated sees by whom. */
export const noteTreat = (db: Queries, guestId: number, item: string, now: Date) =>
  prepared(db, sql`update pet_visits set gave = ${item}, gave_at = ${now} where guest_id = ${guestId}`);
export const goHome = (db: Queries, guestId: number) =>
  prepared(db, sql`delete from pet_visits where guest_id = ${guestId}`);

/**
 * The ducks in a room besides its owner's and her own, in the order in which they came. Who meets a friend's friend there
 * sees his duck and nothing that leads to the child: only friends know each other's codes.
 */
export async function visitorsOf(
  db: Queries,
  hostId: number,
  accountId: number,
  now: Date,
): Promise<SocialRoomReply["visitors"]> {
  const rows = await prepared<Shown & { id: number; code: string | null; gave: string; gaveAt: string | null }>(
    db,
    sql`select visit.guest_id id, visit.gave, visit.gave_at "gaveAt", pet.level, home.layout, case when known.state = 'friend' then home.code end code
      from pet_visits visit
      join pet_friends friend on friend.account_id = visit.account_id and friend.friend_id = visit.guest_id and friend.state = 'friend'
      join pets pet on pet.account_id = visit.guest_id and pet.level > 1 join pet_homes home on home.account_id = visit.guest_id
      left join pet_friends known on known.account_id = ${accountId} and known.friend_id = visit.guest_id
      where visit.account_id = ${hostId} and visit.guest_id <> ${accountId} and visit.seen_at > ${new Date(now.getTime() - stayMs)}
      order by visit.since, visit.guest_id`,
  );
  return rows.map(({ id, code, gave, gaveAt, ...shown }) => {
    const pet = shownPet(shown);
    const treat = gaveAt ? { gave: { item: gave, at: new Date(gaveAt).getTime() } } : {};
    return { code: code ?? `guest ${id}`, pet, layout: { pet }, ...treat };
  });
}

/** A room and who lives in it. */
export async function homeOf(db: Queries, accountId: number): Promise<SocialRoomReply["home"]> {
  const [row] = await prepared<Shown & { name: GivenName; code: string }>(
    db,
    sql`select ${givenName} name, coalesce(home.code, '') code, home.layout, pet.level from accounts account
      left join pet_homes home on home.account_id = account.id join pets pet on pet.account_id = account.id
      where account.id = ${accountId}`,
  );
  if (!row) return undefined;
  const pet = shownPet(row);
  return { name: shownName(row.name), code: row.code, pet, layout: { ...row.layout, pet } };
}
