const files = Object.values(
  import.meta.glob<string>("../../../../art/games/cards/*.svg", {
    query: "?url&no-inline",
    import: "default",
    eager: true,
  }),
);

/** Little creatures for words without a picture: they give no hint, and no wrong one. */
export const anyCardPicture = () => files[Math.floor(Math.random() * files.length)]!;
