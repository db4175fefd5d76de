import { t } from '@/base/i18n'

export const MaxShareDays = 365
const PASSWORD_LENGTH = 4

/** The choice of a share's life at which the user types the days. */
export const CUSTOM_EXPIRY = ''

export const EXPIRE_OPTIONS = [
  { label: '1天', value: 1 },
  { label: '7天', value: 7 },
  { label: '30天', value: 30 },
  { label: '永久有效', value: -1 },
  { label: '自定义', value: CUSTOM_EXPIRY },
] as const

/** A share's settings as they stand in the dialog. */
export interface ShareForm {
  expire: number | typeof CUSTOM_EXPIRY
  manualExpire: string
  enable_password: boolean
  password: string
}

const PASSWORD_CHARACTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'

/** What the days field keeps of a text typed or pasted into it. */
export function normalizeShareDays(text: string): string {
  const days = Number.parseInt(text.trim().replace(/\D+/, ''), 10)
  return Number.isNaN(days) ? '' : String(Math.min(days, MaxShareDays))
}

export function normalizePassword(text: string): string {
  return text.replace(/[^A-Za-z0-9]/g, '').slice(0, PASSWORD_LENGTH)
}

export function generatePassword(): string {
  // From 32 bits each, the remainder favours no character measurably.
  const numbers = crypto.getRandomValues(new Uint32Array(PASSWORD_LENGTH))
  return Array.from(numbers, (number) => PASSWORD_CHARACTERS[number % PASSWORD_CHARACTERS.length]).join('')
}

/** Why these settings cannot be saved, if they cannot. */
export function findShareProblem({ expire, manualExpire, enable_password, password }: ShareForm): string | undefined {
  if (expire === CUSTOM_EXPIRY) {
    if (manualExpire === '') return t('分享有效期不能为空')
    if (Number(manualExpire) < 1) return t('分享有效期大于 0 天')
    if (Number(manualExpire) > MaxShareDays) return t('分享有效期最多 {MaxShareDays} 天', { MaxShareDays })
  }
  if (!enable_password) return undefined
  if (password === '') return t('分享密码不能为空')
  return normalizePassword(password).length < PASSWORD_LENGTH ? t('密码为四位数字或字母') : undefined
}
