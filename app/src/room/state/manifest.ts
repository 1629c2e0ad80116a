import { FURNITURE_SLOTS, isOnlineItemId, isWearSlot, type CatalogueItem } from "./catalogue";

/** What the content host says there is besides the built-in things. */
export type ContentManifest = {
  version: number;
  items: CatalogueItem[];
  /** File names of the room's tunes, by how loud they are. */
  tracks: Partial<Record<"10" | "5", string>>;
};

/** Files are named after what they hold. */
export const isContentFile = (name: unknown, kind: "webp" | "mp3"): name is string =>
  typeof name === "string" && new RegExp(`^[0-9a-f]{64}\\.${kind}$`).test(name);

const letters = (text: string) => [...text].length;
const isWhole = (value: unknown, least: number, most = Infinity) =>
  Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most;
const isColour = (value: unknown) => typeof value === "string" && /^#[0-9a-f]{6}$/i.test(value);

type Entry = Record<"id" | "template" | "name" | "color" | "trim" | "mark" | "pattern" | "thumbnail", unknown>;
const optional: Partial<Record<keyof Entry, (value: unknown) => boolean>> = {
  color: isColour,
  trim: isColour,
  mark: (value) => typeof value === "string" && letters(value) <= 4,
  pattern: (value) => isWhole(value, 0, 4),
  thumbnail: (value) => isContentFile(value, "webp"),
};

/** One wrong entry refuses the whole: then what is built in holds. */
export function validateContentManifest(
  manifest: unknown,
  builtIn: readonly CatalogueItem[],
): ContentManifest | undefined {
  if (typeof manifest !== "object" || manifest === null) return undefined;
  const { schema, version, minRenderer, items, tracks = {} } = manifest as Record<string, unknown>;
  if (schema !== 1 || !isWhole(version, 1) || !isWhole(minRenderer, 1, 1)) return undefined;
  if (!Array.isArray(items) || items.length > 500 || typeof tracks !== "object" || tracks === null) return undefined;
  const isShape = ({ slot, style }: CatalogueItem) =>
    style !== undefined && (isWearSlot(slot) || (FURNITURE_SLOTS as readonly string[]).includes(slot));
  const templates = new Map(builtIn.filter(isShape).map((item) => [item.id, item]));
  const found = new Map<string, CatalogueItem>();
  for (const entry of items as Entry[]) {
    const template = templates.get(entry?.template as string);
    if (!template || !isOnlineItemId(entry.id) || found.has(entry.id)) return undefined;
    if (typeof entry.name !== "string" || !entry.name.trim() || letters(entry.name) > 64) return undefined;
    const looks: Partial<Entry> = {};
    for (const [field, isRight] of Object.entries(optional) as [keyof Entry, (value: unknown) => boolean][]) {
      if (entry[field] === undefined) continue;
      if (!isRight(entry[field])) return undefined;
      looks[field] = entry[field];
    }
    const { slot, style, model, color, trim, mark, pattern } = template;
    found.set(entry.id, {
      slot,
      style,
      model,
      color,
      trim,
      mark,
      pattern,
      ...(looks as Partial<CatalogueItem>),
      id: entry.id,
      name: entry.name.trim(),
      template: template.id,
      from: "shop",
      sale: true,
    });
  }
  const named = tracks as Record<string, unknown>;
  for (const level of ["10", "5"])
    if (named[level] !== undefined && !isContentFile(named[level], "mp3")) return undefined;
  return {
    version: version as number,
    items: [...found.values()],
    tracks: { "10": named["10"] as string | undefined, "5": named["5"] as string | undefined },
  };
}
