/** Opens an outside page, which gets no hold on this one. In the desktop client that is the system's browser. */
export function openInNewWindow(address: string): void {
  window.open(address, '_blank', 'noopener')
}
