import { h } from 'vue'
import { t } from '@/base/i18n'
import { askToConfirm } from '@/base/notices/askToConfirm'
import type { ManagedUserConfig } from '@/session/protocol/ManagedUser'

/** Asks before a password is sent, naming the addresses that it goes to. */
export function confirmAddresses(
  question: string,
  config: ManagedUserConfig = {},
  cancelText?: string,
): Promise<boolean> {
  const line = (label: string, address?: string | null) => address && h('p', [label, h('b', address)])
  const lines = [h('p', question), line(t('客户邮箱：'), config.email), line(t('销售邮箱：'), config.sale_email)]
  return askToConfirm(h('div', lines), t('确认操作'), t('确认发送'), cancelText)
}
