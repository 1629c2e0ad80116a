import { addDrawings } from "./icons";

/** The small drawings of the app are few and light, so they come with the first screen and never pop in late. */
export const addAppDrawings = () =>
  addDrawings(import.meta.glob<string>("../../art/icons/*.svg", { query: "?raw", import: "default", eager: true }));
