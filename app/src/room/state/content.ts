import { readStored, writeStored } from "../../platform/storage";
import { fetchWithin } from "../../platform/fetchWithin";
import { roomEvents } from "../events";
import { addOnlineItems, builtInItems, catalogueReady } from "./catalogue";
import { fileStore } from "./fileStore";
import { isContentFile, validateContentManifest, type ContentManifest } from "./manifest";

/** New things and tunes come from here without a new version of the app. */
const host = "/client-assets/zolu-pet/";
const manifestKey = "velmo.zoluPet.content.v1";
const kinds = {
  webp: { most: 512 * 1024, types: ["image/webp"] },
  mp3: { most: 6 * 1024 * 1024, types: ["audio/mpeg", "audio/mp3"] },
};

let installed: ContentManifest | undefined;
function install(manifest: ContentManifest) {
  installed = manifest;
  addOnlineItems(manifest.items);
  roomEvents.emit("zolu-content");
}

let refreshing: Promise<void> | undefined;
/** Asks once for each opening of the page. What was there last time is there at once, and whatever is wrong changes nothing. */
export const refreshOnlineContent = () => (refreshing ??= refresh());

async function refresh() {
  await catalogueReady;
  const stored = validateContentManifest(readStored(manifestKey), builtInItems);
  if (stored) install(stored);
  const found = await fetchWithin(`${host}manifest.json`, {
    most: 192 * 1024,
    types: ["application/json"],
    cache: "no-cache",
  });
  if (!found) return;
  const text = await found.text();
  let manifest: unknown;
  try {
    manifest = JSON.parse(text);
  } catch {
    return;
  }
  const valid = validateContentManifest(manifest, builtInItems);
  if (!valid || valid.version <= (installed?.version ?? 0)) return;
  writeStored(manifestKey, manifest);
  install(valid);
}

const files = new Map<string, Promise<string | undefined>>();
/** An address for a file of that name, which is made of what it holds; nothing when it can't be had or holds something else. */
export function contentFileUrl(name: string, kind: "webp" | "mp3"): Promise<string | undefined> {
  if (!isContentFile(name, kind)) return Promise.resolve(undefined);
  const known = files.get(name);
  if (known) return known;
  const asked = fileOf(name, kind).then((file) => {
    if (!file) files.delete(name);
    return file && URL.createObjectURL(file);
  });
  files.set(name, asked);
  return asked;
}

async function fileOf(name: string, kind: "webp" | "mp3") {
  const kept = await fileStore.get(name);
  if (kept) return kept;
  const file = await fetchWithin(`${host}files/${name}`, { ...kinds[kind], cache: "force-cache" });
  if (!file) return undefined;
  const hash = new Uint8Array(await crypto.subtle.digest("SHA-256", await file.arrayBuffer()));
  const digest = Array.from(hash, (byte) => byte.toString(16).padStart(2, "0")).join("");
  if (!name.startsWith(`${digest}.`)) return undefined;
  void fileStore.put(name, file);
  return file;
}

/** A tune for the room in place of the one that the app brings. */
export async function zoluOnlineRoomTrack(level: "10" | "5") {
  await refreshOnlineContent();
  const track = installed?.tracks[level];
  return track && contentFileUrl(track, "mp3");
}
