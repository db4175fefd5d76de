/**
 * For a dialog that holds the user's work: `<ElDialog v-bind="formDialogDefaults" … />`.
 * Neither a click beside it nor the Escape key closes it.
 */
export const formDialogDefaults = {
  alignCenter: true,
  appendToBody: true,
  closeOnClickModal: false,
  closeOnPressEscape: false,
} as const
