import { computed, ref, type Ref } from "vue";
import { useLoad } from "../../core/useLoad";

/**
 * Reads the wanted unit of a book. `asked` is what was wanted then, `unit` which one came. While another unit's contents
 * are all there is, they don't stand under the wanted one's name.
 */
export function useUnitLoad<Shown extends { asked: string; unit: string }>(
  wanted: Readonly<Ref<string>>,
  ask: () => Promise<Shown>,
) {
  const asked = useLoad(ask);
  const { reply, refusal } = asked;
  const underWay = ref(0);
  async function load() {
    underWay.value++;
    try {
      await asked.load();
    } finally {
      underWay.value--;
    }
  }
  const state = computed(() => {
    if (!reply.value || [reply.value.asked, reply.value.unit].includes(wanted.value)) return asked.state.value;
    return underWay.value ? "loading" : "error";
  });
  return { reply, state, refusal, load };
}
