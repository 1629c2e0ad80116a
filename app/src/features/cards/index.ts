/* The words of a card book as cards: in place of a list's rows. */
export { default as CardGrid } from "./CardGrid.vue";
export { useCardView } from "./useCardView";
