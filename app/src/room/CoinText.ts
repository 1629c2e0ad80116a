import { h, type FunctionalComponent } from "vue";
import coin from "../../art/pet/duck-coin.svg";
import { inScript } from "../platform/script";

/** A text in which the coin's picture stands for each "金币". */
const CoinText: FunctionalComponent<{ text: string }> = ({ text }) =>
  h(
    "span",
    text
      .split("金币")
      .flatMap((piece, place) => [
        place ? h("img", { class: "duck-coin", src: coin, alt: inScript("鸭币"), draggable: false }) : "",
        inScript(piece),
      ]),
  );
CoinText.props = ["text"];
export default CoinText;
