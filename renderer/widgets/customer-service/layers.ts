/** Stacking levels. The bar stays usable over the widget's own modals; the kit's dialogs, from 2000 on, cover both. */
export const MODAL_LEVEL = 1900
export const BAR_LEVEL = 1950
