/**
 * Guesses the operating system and the kind of device from substrings of the lower-cased user
 * agent.
 */
const MOBILE_AGENT =
  /phone|pad|pod|ios|android|mobile|blackberry|mqqbrowser|juc|fennec|wosbrowser|browserng|webos|symbian/

/** What the user agent says about the machine. */
export function getBrowserEnv(): { windows: boolean; mac: boolean; isMobile: boolean; isPC: boolean } {
  // Without a `window` the agent is empty, which yields a PC of neither system.
  const agent = globalThis.window?.navigator.userAgent.toLowerCase() ?? ''
  const isMobile = MOBILE_AGENT.test(agent)
  return {
    windows: /windows|win32|win64|wow32|wow64/.test(agent),
    mac: agent.includes('mac'),
    isMobile,
    isPC: !isMobile,
  }
}
