import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { ManagedUserConfig } from '@/session/protocol/ManagedUser'
import { ApiError } from '../base/ApiError'
import { newSecret } from '../storage/secrets'
import { writeFileDurably } from '../storage/writeDurably'

/** Makes a password up and gives it. There is no mail server: the message is written to `outbox/` in the data folder. */
export function mailPassword(dataDir: string, name: string, { email, sale_email }: ManagedUserConfig = {}): string {
  const recipients = [email, sale_email].filter(Boolean)
  if (recipients.length === 0) throw new ApiError(400, '邮箱发送至少填写一个邮箱')
  const password = newSecret(8)
  const head = [
    `To: ${recipients.join(', ')}`,
    `Date: ${new Date().toUTCString()}`,
    'Subject: Tavrelle',
    'Content-Type: text/plain; charset=utf-8',
  ]
  const outbox = join(dataDir, 'outbox')
  mkdirSync(outbox, { recursive: true, mode: 0o700 })
  const lines = [...head, '', `用户名：${name}`, `密码：${password}`, '']
  writeFileDurably(join(outbox, `${Date.now()}-${newSecret(4)}.eml`), lines.join('\r\n'))
  return password
}
