/**
 * Finds the screen's resolution from the first source available: a fixed 96 without a `window`,
 * the screen's own values, or a measured element.
 */
const CSS_PIXELS_PER_INCH = 96

/** Pixels per inch, across and down. */
export function getDeviceDPI(): { deviceXDPI: number; deviceYDPI: number } {
  if (typeof window === 'undefined') return { deviceXDPI: CSS_PIXELS_PER_INCH, deviceYDPI: CSS_PIXELS_PER_INCH }
  const { screen } = window
  if ('deviceXDPI' in screen && 'deviceYDPI' in screen) {
    return { deviceXDPI: Number(screen.deviceXDPI), deviceYDPI: Number(screen.deviceYDPI) }
  }
  // The element must be in the document while it is measured, since a detached one has an offset
  // size of 0.
  const inch = document.body.appendChild(document.createElement('div'))
  inch.style.cssText = 'position: absolute; left: 0; top: 0; width: 1in; height: 1in; visibility: hidden'
  const measured = { deviceXDPI: inch.offsetWidth, deviceYDPI: inch.offsetHeight }
  inch.remove()
  return measured
}
