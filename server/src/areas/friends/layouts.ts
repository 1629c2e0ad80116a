import type { SocialLayout } from "@velmo/protocol";

/** Only what is hers is shown, each thing in its own place. The rest of her room looks as every room does. */
export function shownLayout({ pet, ...room }: SocialLayout, isHers: (item: string, slot: string) => boolean) {
  const shown = <Things extends object>(things: Things) =>
    Object.fromEntries(
      Object.entries(things).filter(([slot, item]) => typeof item !== "string" || isHers(item, slot)),
    ) as Things;
  return { ...shown(room), pet: shown(pet) };
}
