import { below } from '@/base/address/below'
import { env } from '@/base/env'
import { t } from '@/base/i18n'
import { isEdition } from '@/session/edition'
import { isDesktop } from '@/session/isDesktop'

function linkBase(): string | undefined {
  // The desktop client's own address means nothing to anybody else. Without a web site its server opens the link.
  if (isDesktop()) return env('APP_CLIENT_OFFICIAL_WEBSITE') || env('APP_CLIENT_SERVER')
  // only these two look for their API below a path that isn't the link's own (`getPathname`)
  return location.origin + (isEdition('SAMBRO', 'ORBEL') ? '/' : location.pathname)
}

/** The text that the owner hands to whoever is to see the result. */
export function getShareAddress(shareKey: string, password?: string): string {
  const invitation = `${t('打开分享链接')} ${below(linkBase(), `s/${shareKey}`)}`
  return password === undefined ? invitation : `${invitation}  ${t('密码')} ${password}`
}
