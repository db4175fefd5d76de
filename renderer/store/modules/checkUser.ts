import { t } from '@/base/i18n'
import { getUserInfo } from '@/session/signIn/api'

/**
 * Rejects when another tab has signed somebody else in: the cookie is theirs then, and so would be what it sends. For
 * servers without CSRF tokens: a session's token is refused in any other.
 */
export async function checkUser(id: number | undefined): Promise<void> {
  const user = (await getUserInfo().catch(() => undefined))?.data
  if (user && user.id !== id) throw new Error(t('会话已过期，请重新登录'))
}
