/** How text and pictures look. A picture's label lies over it, unseen, so that a mark on that covers the picture. */
const TEXT = `
.office-hidden { color: #777; text-decoration: underline dotted }
.office-object { padding: 0 4px; border: 1px solid #bbb; border-radius: 3px; color: #555 }
.office-picture { position: relative; display: inline-block; max-width: 100% }
.office-picture > img { display: block; max-width: 100% }
.office-picture > span { position: absolute; inset: 0; overflow: hidden; color: transparent }
.office-picture > span span { display: block; height: 100% }
p, h1, h2, h3, h4, h5, h6, td { white-space: pre-wrap; tab-size: 4 }`

/**
 * In a narrow pane a table's type is smaller: else its amounts leave its words one character a line. No margin, padding or
 * height follows the pane: if one did, the browser would lose the reader's place whenever the pane is resized.
 */
export const WORD_STYLES = `${TEXT}
.html-page { font-size: 14px; line-height: 1.7 }
p, h1, h2, h3, h4, h5, h6 { margin: 0.45em 0; font-size: 1em; font-weight: normal }
table { width: 100%; margin: 8px 0; border-collapse: collapse; font-size: min(1em, max(12px, 2.5cqi)) }
td { height: 24px; padding: 3px 4px; border: 1px solid #999; overflow-wrap: break-word; vertical-align: top }
td p { margin: 0 }
td :is(h1, h2, h3, h4, h5, h6) { margin: 6px 0 }
.office-box { padding: 4px 8px; border: 1px dashed #aaa }
.office-note { color: #444; font-size: 12px }
.office-header, .office-footer { color: #666; font-size: 12px }
.office-header { margin-bottom: 16px; border-bottom: 1px dashed #ccc }
.office-footer { margin-top: 16px; border-top: 1px dashed #ccc }
.office-header::before, .office-footer::before { color: #999; font-size: 11px }
.office-header::before { content: "页眉" }
.office-footer::before { content: "页脚" }`

/**
 * A mark that changes has only its own group of rows painted anew, since each group is a layer (`will-change`).
 * Collapsed borders would have the whole sheet painted.
 */
export const WORKBOOK_STYLES = `${TEXT}
table { table-layout: fixed; border-spacing: 0; font-size: 13px; line-height: 18px }
thead { position: sticky; top: 0; z-index: 1 }
tbody { background: #fff; will-change: opacity }
td, th { padding: 3px 6px; border: solid #d4d7dc; border-width: 0 1px 1px 0; overflow-wrap: anywhere }
th { background: #f3f4f6; color: #777; font-size: 12px; font-weight: normal }
th small { display: block; color: #b88230; font-size: 11px }`
