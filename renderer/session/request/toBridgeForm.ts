import type { BridgeFormEntry } from '@bridge/types'

/** The form's entries in their order. Only a file without a place on disk is read into memory. */
export async function toBridgeForm(form: FormData): Promise<BridgeFormEntry[]> {
  const entries: BridgeFormEntry[] = []
  for (const [key, value] of [...form]) {
    if (typeof value === 'string') entries.push({ key, value })
    else if (value.path) entries.push({ key, isFile: true, path: value.path, name: value.name })
    else entries.push({ key, isFile: true, buffer: await value.arrayBuffer(), name: value.name, type: value.type })
  }
  return entries
}
