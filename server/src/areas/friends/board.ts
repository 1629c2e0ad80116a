import type { LeaderboardEntry, LeaderboardPage, LeaderboardPreview } from "@velmo/protocol";
import { and, eq, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { Refusal } from "../../http/refusal.ts";
import { givenName, shownName, type GivenName } from "../accounts/names.ts";
import { petLikes } from "./tables.ts";
import { shownPet } from "./visits.ts";

const pageLength = 20;

/** Of two with the same level the one stands higher whose learner has studied on more days. An egg has no place yet. */
const order = sql`pet.level desc, pet.check_ins desc, pet.account_id desc`;
const hatched = sql`pet.level > 1`;

async function placeOf(db: Queries, accountId: number) {
  const [place] = await prepared<{ rank: number; level: number }>(
    db,
    sql`select mine.level, (select count(*)::int + 1 from pets pet
        where (pet.level, pet.check_ins, pet.account_id) > (mine.level, mine.check_ins, mine.account_id)) rank
      from pets mine where mine.account_id = ${accountId} and mine.level > 1`,
  );
  return place ?? null;
}

export async function boardPage(db: Queries, accountId: number, offset: number): Promise<LeaderboardPage> {
  const rows = await prepared<
    Omit<LeaderboardEntry, "rank" | "self" | "name"> & { accountId: number; name: GivenName }
  >(
    db,
    sql`select pet.account_id "accountId", pet.account_id::text id, ${givenName} name, pet.level,
        (select count(*)::int from pet_likes where account_id = pet.account_id) likes
      from (select account_id, level, check_ins from pets pet where ${hatched} order by ${order} limit ${pageLength + 1} offset ${offset}) pet
      join accounts account on account.id = pet.account_id order by ${order}`,
  );
  const entries = rows.slice(0, pageLength).map(({ accountId: id, ...entry }, place) => ({
    ...entry,
    name: shownName(entry.name),
    rank: offset + place + 1,
    self: id === accountId,
  }));
  return {
    // The page shows it once, above the first entries.
    mine: offset ? null : await placeOf(db, accountId),
    entries,
    ...(rows.length > pageLength && { nextOffset: offset + pageLength }),
  };
}

/** A stranger's room as it is, without anything that leads to the child. */
export async function previewOf(db: Queries, accountId: number, entry: string): Promise<LeaderboardPreview> {
  const id = /^\d{1,9}$/.test(entry) ? Number(entry) : 0;
  const [row] = await prepared<
    Omit<LeaderboardPreview, "id" | "self" | "likes" | "layout" | "name"> & { name: GivenName } & Parameters<
        typeof shownPet
      >[0]
  >(
    db,
    sql`select ${givenName} name, pet.level, home.layout,
        count(*) filter (where likes.kind = 'pet')::int "petLikes", count(*) filter (where likes.kind = 'room')::int "roomLikes",
        coalesce(bool_or(likes.kind = 'pet' and likes.fan_id = ${accountId}), false) "likedPet",
        coalesce(bool_or(likes.kind = 'room' and likes.fan_id = ${accountId}), false) "likedRoom"
      from pets pet join accounts account on account.id = pet.account_id
      left join pet_homes home on home.account_id = pet.account_id left join pet_likes likes on likes.account_id = pet.account_id
      where pet.account_id = ${id} and ${hatched} group by account.id, pet.level, home.layout`,
  );
  if (!row) throw new Refusal("这间小屋已经不在了");
  const { layout, ...shown } = row;
  return {
    ...shown,
    name: shownName(shown.name),
    id: entry,
    self: id === accountId,
    likes: row.petLikes + row.roomLikes,
    layout: { ...layout, pet: shownPet(row) },
  };
}

export async function like(
  db: Queries,
  fanId: number,
  { id: entry, kind, liked }: { id: string; kind: "pet" | "room"; liked: boolean },
) {
  const { self } = await previewOf(db, fanId, entry);
  if (self) throw new Refusal("给别人的小屋点赞吧");
  const heart = { accountId: Number(entry), kind, fanId };
  if (liked) await db.insert(petLikes).values(heart).onConflictDoNothing();
  else
    await db
      .delete(petLikes)
      .where(and(eq(petLikes.accountId, heart.accountId), eq(petLikes.kind, kind), eq(petLikes.fanId, fanId)));
  return previewOf(db, fanId, entry);
}
