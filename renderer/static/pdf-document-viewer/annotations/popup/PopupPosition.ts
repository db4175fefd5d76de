/** In CSS pixels. */
export interface PopupPosition {
  top: number
  left: number
}
