import { computed, defineComponent, h, type VNodeChild } from "vue";
import { chineseText } from "../../core/displayScript";

const allowed = new Set(["B", "STRONG", "I", "EM", "U", "MARK", "BR"]);

/** A short text with light markup (bold, italic, a new line). Everything else in it is plain text, whatever it says. */
export default defineComponent({
  props: { text: { type: String, required: true } },
  setup(props) {
    const parsed = computed(() => new DOMParser().parseFromString(props.text, "text/html").body);
    const drawn = (node: Node): VNodeChild => {
      if (node.nodeType === Node.TEXT_NODE) return chineseText(node.textContent ?? "");
      const inside = [...node.childNodes].map(drawn);
      return allowed.has(node.nodeName) ? h(node.nodeName.toLowerCase(), inside) : ["SCRIPT", "STYLE"].includes(node.nodeName) ? undefined : inside;
    };
    return () => [...parsed.value.childNodes].map(drawn);
  },
});
