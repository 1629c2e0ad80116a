import { defineComponent } from "vue";
import { drawMarkup } from "./drawMarkup";

const allowed = new Set(["B", "STRONG", "I", "EM", "U", "MARK", "BR"]);

/** A short text with light markup (bold, italic, a new line). Everything else in it is plain text, whatever it says. */
export default defineComponent({
  props: { text: { type: String, required: true } },
  setup: (props) => () => drawMarkup(props.text, { allowed }),
});
