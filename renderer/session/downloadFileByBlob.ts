import { t } from '@/base/i18n'
import { isRecord } from '@/base/values/isRecord'
import { failureMessage } from '@/session/errors/failureMessage'
import { contentType, decodeBody } from '@/session/request/decodeBody'
import type { FileAnswer } from '@/session/request/types'

/** The browser reads the address some time after the click, and does not say when it is done. */
const ADDRESS_LIFETIME_MS = 60_000

/** Saves a file answer under the name that the server gave it. Rejects with `{ message }` when it is no file. */
export async function downloadFileByBlob(answer: FileAnswer): Promise<void> {
  const name = attachmentName(String(answer.headers['content-disposition'] ?? ''))
  const type = contentType(answer)
  // Only a named attachment can be a JSON file; without a name, JSON is the server's way to say no.
  if (type === 'application/json' || (!name && type.startsWith('application/json'))) {
    throw { message: await refusalMessage(answer) }
  }
  if (!name) throw { message: t('下载失败') }

  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([answer.data], { type }))
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), ADDRESS_LIFETIME_MS)
}

/** The file name in a "content-disposition" header, or the empty text. */
export function attachmentName(disposition: string): string {
  const [, quoted, bare] = /filename=(?:"([^"]*)"|(.*))/.exec(disposition) ?? []
  const name = quoted ?? bare ?? ''
  try {
    return decodeURIComponent(name)
  } catch {
    // A name such as "100%.pdf" was never encoded.
    return name
  }
}

async function refusalMessage({ data, headers }: FileAnswer): Promise<string> {
  try {
    const body = await decodeBody({ data, headers })
    return failureMessage(isRecord(body) && (body.message || body.data), t('下载失败'))
  } catch (failure) {
    return failureMessage(failure)
  }
}
