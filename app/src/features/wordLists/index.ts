/* What every list of a book's contents is made of: rows that are filtered and picked, masks, the box for new text, and the units. */
export { default as ImportText } from "./ImportText.vue";
export { default as MaskPopup } from "./MaskPopup.vue";
export { default as MeaningDialog } from "./MeaningDialog.vue";
export { default as SearchPopup } from "./SearchPopup.vue";
export { default as TagEditor, type ListedTag } from "./TagEditor.vue";
export { chooseUnit } from "./chooseUnit";
export { linesOf, useImportText } from "./useImportText";
export { useRows } from "./useRows";
export { useUnitLoad } from "./useUnitLoad";
