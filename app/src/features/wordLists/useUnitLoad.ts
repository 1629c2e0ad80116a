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
  const { reply, state: loadState, refusal, load } = useLoad(ask);
  const underWay = ref(0);
  async function loadData() {
    underWay.value++;
    try {
      await load();
    } finally {
      underWay.value--;
    }
  }
  const state = computed(() => {
    if (!reply.value || [reply.value.asked, reply.value.unit].includes(wanted.value)) return loadState.value;
    return underWay.value ? "loading" : "error";
  });
  return { reply, state, refusal, loadData };
}
