import { t } from '@/base/i18n'

/** How a refused request fails when somebody has signed in since it was sent. `showFailure` keeps it from them. */
export class FormerSessionFailure extends Error {
  constructor() {
    super(t('会话已过期，请重新登录'))
  }
}
