import type { PhoneticIndexItem } from "@velmo/protocol";

const groups: Record<PhoneticIndexItem["phoneticType2"], string> = {
  单元音: "iː ɪ ɜː ə ɑː ʌ uː ʊ ɔː ɒ e æ",
  双元音: "eɪ aɪ ɔɪ ɪə eə ʊə aʊ əʊ",
  清辅音: "p t k f s θ ʃ h tʃ tr ts",
  浊辅音: "b d ɡ v z ð ʒ r dʒ dr dz m n ŋ l w j",
};

/** The 48 symbols that Chinese textbooks teach: the 44 sounds, and tr, dr, ts and dz, which they count as sounds. */
export const phoneticIndex = (Object.keys(groups) as PhoneticIndexItem["phoneticType2"][]).flatMap((phoneticType2) =>
  groups[phoneticType2].split(" ").map((phonetic): PhoneticIndexItem => ({ phonetic, phoneticType2 })),
);
