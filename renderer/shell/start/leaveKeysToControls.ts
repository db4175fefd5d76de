import { ElTooltip } from 'element-plus'

/**
 * By default the kit's tooltips open and close by Enter and Space too, and keep both keys from the button or box that
 * they explain. For hovering they need none. Stays for the page's life.
 */
export function leaveKeysToControls(): void {
  // a copy, because popovers take their defaults from the same object, and do need the keys
  ElTooltip.props = { ...ElTooltip.props, triggerKeys: { type: Array, default: () => [] } }
}
