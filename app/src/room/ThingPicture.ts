import { defineComponent, h, onMounted, ref, type FunctionalComponent } from "vue";
import { itemPicture, type CatalogueItem } from "./state";

/** What came online may have a picture of its own; until it is there, and if it never comes, the built-in one stands in. */
const OnlinePicture = defineComponent({
  props: { name: { type: String, required: true }, standIn: { type: String, required: true } },
  setup({ name, standIn }) {
    const own = ref<string>();
    onMounted(async () => {
      const { contentFileUrl } = await import("./state/content");
      own.value = await contentFileUrl(name, "webp");
    });
    return () => h("img", { src: own.value ?? standIn, onError: () => (own.value = undefined) });
  },
});

/** The picture of a thing, beside its name. It has its place before it comes. */
const ThingPicture: FunctionalComponent<{ item: CatalogueItem }> = ({ item }) => {
  const how = { class: "room-icon", alt: "", draggable: false, loading: "lazy", decoding: "async" } as const;
  const src = itemPicture(item);
  return item.thumbnail ? h(OnlinePicture, { ...how, name: item.thumbnail, standIn: src }) : h("img", { ...how, src });
};
ThingPicture.props = ["item"];
export default ThingPicture;
