import { computed, ref } from "vue";

export const isMobile = (phone: string) => /^1\d{10}$/.test(phone);

/** A number for a field: "+86 138 0013 8000", as phones fill it in and people write it, becomes its eleven digits. */
export function useMobile() {
  const digits = ref("");
  return computed({
    get: () => digits.value,
    set: (typed) => {
      digits.value = typed
        .normalize("NFKC")
        .replace(/\D/g, "")
        .replace(/^86(?=1\d)/, "")
        .slice(0, 11);
    },
  });
}
