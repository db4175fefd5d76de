/** Tells the page that embeds this one of an event. Its origin is the customer's, so send nothing secret. */
export function postToTopWindow(event: string, data: object = {}, target: Window | null = window.top): void {
  target?.postMessage({ from: 'tavrelle', event, data }, '*')
}
