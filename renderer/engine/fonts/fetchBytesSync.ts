/** A blocking GET. Gives nothing for any status but 200, and throws when the request cannot be made. */
export function fetchBytesSync(address: string): Uint8Array | undefined {
  const request = new XMLHttpRequest()
  request.open('GET', address, false)
  // Only a worker may ask for bytes. A page gets a text whose characters carry one byte each.
  const asBytes = 'WorkerGlobalScope' in globalThis
  if (asBytes) request.responseType = 'arraybuffer'
  else request.overrideMimeType('text/plain; charset=x-user-defined')
  request.send()
  if (request.status !== 200) return undefined
  if (asBytes) return new Uint8Array(request.response)
  return Uint8Array.from(request.responseText, (character) => character.charCodeAt(0) & 0xff)
}
