/** Gronu, the bear who asks, as he feels. */
export type GronuPose = "again" | "happy" | "hint" | "listening" | "reading" | "sorry" | "thinking" | "waving";

const files = import.meta.glob<string>("../../art/gronu/*.svg", {
  query: "?url&no-inline",
  import: "default",
  eager: true,
});

/** `name` is a pose, "peeking" for the edge of a card, "face" or "face-…" for his head alone; without one he is calm. */
export const gronuAddress = (name = "gronu") =>
  files[`../../art/gronu/${name}.svg`] ?? files["../../art/gronu/face.svg"]!;

/** Brings drawings that may be wanted when the network is lost. */
export function prepareGronu(...names: string[]) {
  for (const name of names) Object.assign(new Image(), { fetchPriority: "low", src: gronuAddress(name) });
}
