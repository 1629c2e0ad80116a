import { defineComponent } from "vue";
import { chineseText } from "../../core/displayScript";
import { drawMarkup } from "./drawMarkup";

const allowed = new Set(["B", "STRONG", "I", "EM", "U", "MARK", "BR"]);

/** A short text with light markup (bold, italic, a new line). Everything else in it is plain text, whatever it says; of a `plain` one, all. */
export default defineComponent({
  props: { text: { type: String, required: true }, plain: Boolean },
  setup: (props) => () => (props.plain ? chineseText(props.text) : drawMarkup(props.text, { allowed })),
});
