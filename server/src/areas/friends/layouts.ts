import { calls, type SocialLayout } from "@velmo/protocol";
import { Value } from "typebox/value";

const { layout: schema } = calls["/kq/seed/zolu/social-room"].body.properties;

/** Only what is hers is shown, each thing in its own place. The rest of her room looks as every room does. */
export function shownLayout(told: SocialLayout, isHers: (item: string, slot: string) => boolean): SocialLayout {
  // Others' phones load it, so nothing comes along that belongs in no room.
  const { pet, ...room } = Value.Clean(schema, structuredClone(told)) as SocialLayout;
  const shown = <Things extends object>(things: Things) =>
    Object.fromEntries(
      Object.entries(things).filter(([slot, item]) => typeof item !== "string" || isHers(item, slot)),
    ) as Things;
  return { ...shown(room), pet: shown(pet) };
}
