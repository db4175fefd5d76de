/** Sends the browser to an address that the server named. Anything but a web page, a script above all, is refused. */
export function leavePage(address: string): void {
  if (isPageAddress(address)) location.href = address
  else console.error('Refused to leave for an address that is not a web page')
}

function isPageAddress(address: string): boolean {
  try {
    return ['http:', 'https:', location.protocol].includes(new URL(address, location.href).protocol)
  } catch {
    return false
  }
}
