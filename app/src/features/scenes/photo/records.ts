import type { LegacyPhotoDetail, PhotoScene, PhotoSceneHistoryItem } from "@velmo/protocol";
import { parseJsonValue } from "../../../core/json";

type Detail = Partial<PhotoScene> & LegacyPhotoDetail;

/** A saved photo as a scene. The oldest ones know one word; one that can't be read is still there to be deleted. */
export function upgradePhotoSceneRecord({ id, schemaVersion, detail }: PhotoSceneHistoryItem): PhotoScene {
  const read = (parseJsonValue(detail) ?? {}) as Detail;
  if (Number(schemaVersion || read.schemaVersion) >= 3)
    return { ...(read as PhotoScene), savedId: id, recordType: "scene", schemaVersion: 3 };
  const { word, trans = "", us = "", uk = "", desc, descTrans } = read;
  const about = { x: 0.5, y: 0.7, width: 0.2, height: 0.1, colorKey: "other" };
  return {
    schemaVersion: 1,
    recordType: "legacy",
    savedId: id,
    imageWidth: 0,
    imageHeight: 0,
    sceneTitle: word || "历史识图",
    status: word ? "PARTIAL" : "ERROR",
    objects: word ? [{ word, trans, us, uk, ...about }] : [],
    passage: desc && descTrans ? { en: desc, zh: descTrans, highlights: [], highlightPairs: [] } : null,
    dialogues: [],
    retryableBlocks: [],
  };
}
