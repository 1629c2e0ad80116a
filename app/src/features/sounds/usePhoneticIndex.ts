import { computed } from "vue";
import { getPhoneticIndex } from "../../core/calls/words";
import { useLoad } from "../../core/useLoad";

/** As at the end of "happy": no sounds of their own in the course. */
const weak = ["i", "u"];

/** The symbols of the course in their groups. */
export function usePhoneticIndex() {
  const { reply, state, refusal, load } = useLoad(() => getPhoneticIndex({ phoneticType: 1 }));
  const groups = computed(() =>
    (["单元音", "双元音", "清辅音", "浊辅音"] as const).map((name) => ({
      name,
      symbols: (reply.value?.list ?? [])
        .filter(({ phonetic, phoneticType2 }) => phoneticType2 === name && !weak.includes(phonetic))
        .map(({ phonetic }) => phonetic),
    })),
  );
  return { groups, state, refusal, load };
}
