/**
 * Whether a token may only surround page numbers: "- 3 -", "3/12", "1-1-3". A Word document keeps these signs in its
 * footer, where the number is a field; in a print they may belong to the number and go with it.
 */
export const isPageSign = (text: string): boolean => /^[-–—/|]$/.test(text)
