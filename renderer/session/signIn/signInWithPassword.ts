import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { isRecord } from '@/base/values/isRecord'
import { sessionLinks } from '../sessionLinks'
import type { LoginForm } from './api'
import { beginSignIn } from './beginSignIn'
import { leavePage } from './leavePage'

/** Opens a session and goes on to `route`, unless the server names another place. */
export async function signInWithPassword(form: LoginForm, route: string): Promise<void> {
  const { store, router } = sessionLinks()
  await beginSignIn()
  await store.dispatch('getCsrfToken')
  const answer = await store.dispatch('login', form)
  const outside = isRecord(answer) && isRecord(answer.data) && answer.data.redirect_url
  if (outside) return leavePage(String(outside))

  notification.success(t('登录成功'))
  // The new session has a token of its own.
  await store.dispatch('getCsrfToken')
  await store.dispatch('getUserInfo')
  await router?.push(route || '/')
}
