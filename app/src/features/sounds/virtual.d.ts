declare module "virtual:phonetic-atlas" {
  import type { PhonemeAtlasEntry } from "@velmo/rules";

  export const PHONETIC_ATLAS: readonly PhonemeAtlasEntry[];
}
