import type { ContentOf } from "@velmo/content";
import { createHash } from "node:crypto";
import type { Queries } from "../../database/migrate.ts";
import { putProgrammes } from "../library/programmes.ts";
import { storedTokens } from "../sentences/writing.ts";
import { programmes } from "./tables.ts";

const levels = ["A1", "A2", "B1", "B2"];
const addressOf = (file: string) => `/films/${file}`;
const named = ({ id, title }: { id: string; title: [string, string] }) => ({ categoryId: id, categoryName: title[1] });

/** Brings films and sound programmes up to the content. What learners did with them stays. */
export async function loadProgrammes(turn: Queries, content: ContentOf<"programmes">) {
  const told = new Map(
    content.columns.map(({ id, title, line, find, main, category }) => [
      id,
      [...title, ...line, ...main.title, ...category.title, find].join(" "),
    ]),
  );
  const covers = new Map(content.columns.map(({ id, cover }) => [id, addressOf(cover)]));
  await putProgrammes(
    turn,
    content.columns.map(({ id, title, line, main, category }) => ({
      channelId: id,
      title: title[0],
      titleCn: title[1],
      description: line[1],
      coverUrl: covers.get(id)!,
      main: named(main),
      category: named(category),
    })),
    content.programmes.map((programme) => ({
      videoId: programme.id,
      channelId: programme.column,
      title: programme.title[0],
      titleCn: programme.title[1],
      description: programme.line[1],
      coverUrl: programme.cover ? addressOf(programme.cover) : covers.get(programme.column)!,
      mediaType: programme.isFilm ? "video" : "audio",
      mediaUrl: addressOf(programme.file),
      durationSecond: programme.seconds,
      level: levels[programme.level - 1]!,
      tags: programme.tags,
      sentenceCount: programme.lines.length,
      find: programme.find,
      search: [
        told.get(programme.column),
        ...programme.lines.flatMap(({ english, chinese }) => [english, chinese]),
      ].join(" "),
    })),
  );

  await turn.delete(programmes);
  for (const { id, lines } of content.programmes) {
    const tokens = await storedTokens(
      turn,
      lines.map((line) => line.tokens),
    );
    await turn.insert(programmes).values({
      id,
      lines: lines.map(({ speaker = "", words = [], ...line }, at) => ({
        ...line,
        speaker,
        words,
        tokens: tokens[at]!,
        sentenceMd5: createHash("md5").update(line.english).digest("hex"),
      })),
    });
  }
}
