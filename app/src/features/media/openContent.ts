import type { Program } from "@velmo/protocol";
import { contentAddress } from "../../core/contentAddress";
import { navigateTo } from "../../platform/pages/stack";
import { programmePlayer } from "../../study/programme";

/** To be called in the tap on an entry of whatever list: what is to be seen or heard comes while its page opens. */
export function openContent(item: Parameters<typeof contentAddress>[0] & Partial<Program>) {
  const { contentId: videoId, mediaType, mediaUrl } = item;
  if (item.contentType === "VIDEO" && mediaType && mediaUrl) programmePlayer.prepare({ videoId, mediaType, mediaUrl });
  return navigateTo(contentAddress(item));
}
