export { default as BookCover } from "./BookCover.vue";
export { default as BookUnitPanel } from "./BookUnitPanel.vue";
