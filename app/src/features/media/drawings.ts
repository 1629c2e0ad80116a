import { addDrawings } from "../../ui/icons";

const files = import.meta.glob<string>("../../../art/icons/films/*.svg", {
  query: "?raw",
  import: "default",
  eager: true,
});

/** For every page that shows what plays. */
export const addFilmDrawings = () => addDrawings(files);
