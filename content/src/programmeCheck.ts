import { existsSync, readdirSync } from "node:fs";
import { filmOf, filmsFolder, readColumns, readProgrammes, timesOf, type WrittenProgramme } from "./programmes.ts";

/** Every mistake in one readable line: the file and what is wrong. */
export function mistakesInProgrammes(programmes = readProgrammes()) {
  const columns = readColumns().flatMap(({ groups }) => groups.flatMap(({ columns: inGroup }) => inGroup));
  return [
    ...columns
      .filter(({ id }) => !existsSync(`${filmsFolder}${id}.webp`))
      .map(({ id }) => `columns.yaml: ${id}: films/${id}.webp is missing`),
    ...programmes.flatMap((programme) =>
      [...mistakesIn(programme, new Set(columns.map(({ id }) => id)))].map(
        (wrong) => `programmes/${programme.id}.yaml: ${wrong}`,
      ),
    ),
  ];
}

function* mistakesIn(programme: WrittenProgramme & { id: string }, columns: Set<string>) {
  const { id, column, title, line, level, tags, scenes = [] } = programme;
  if (/^(video|audio)-/.test(id)) yield "names like video-1 and audio-1 belong to the app's own samples";
  if (!columns.has(column)) yield `no column is called "${column}"`;
  if (!(Number.isInteger(level) && level >= 1 && level <= 4)) yield "its level is 1 to 4";
  if (!tags?.length || new Set(tags).size !== tags.length) yield "has no tags, or one twice";
  const lines = scenes.flatMap((scene) => scene.lines);
  const pairs = [title, line, ...lines.map(([, english, chinese]) => [english, chinese] as const)];
  for (const [english, chinese] of pairs)
    if (!/[a-z]/i.test(english) || /\p{Script=Han}/u.test(english) || !/\p{Script=Han}/u.test(chinese))
      yield `"${english}" isn't English with its Chinese`;
  const said = timesOf(id)?.lines;
  if (said && lines.length) {
    const other = lines.find(([, english], at) => said[at]?.english !== english);
    if (other) yield `"${other[1]}" is said otherwise in the film: it has to be made again`;
    if (said.length !== lines.length) yield `has ${lines.length} lines, its film ${said.length}`;
  }
  const film = filmOf(programme);
  if (film?.lines.some(({ start, end }, at, all) => !(end > start) || start < (all[at - 1]?.start ?? 0)))
    yield "the times of its lines are out of order";
  if (film && !film.cover) yield `films/${id}.webp, its cover, is missing`;
  const other = readdirSync(filmsFolder).find(
    (file) => file.startsWith(`${id}.`) && /\.(mov|avi|mkv|webm|mp3|wav)$/i.test(file),
  );
  if (other) yield `films/${other} has to become an mp4 or m4a first; README.md says how`;
  if (!film && ["mp4", "m4a"].some((kind) => existsSync(`${filmsFolder}${id}.${kind}`)))
    yield `its film has neither times (films/${id}.json) nor subtitles (films/${id}.srt or .vtt)`;
}
