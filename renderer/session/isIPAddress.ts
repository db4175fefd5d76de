/** Whether the page was reached by a numeric address instead of a host name. */
export function isIPAddress(): boolean {
  return /^https?:\/\/\d+\.\d+\.\d+\.\d+/.test(location.origin)
}
