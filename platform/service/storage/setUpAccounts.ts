import { ROLE } from '@/session/api/codes'
import type { ServiceOptions } from '../ServiceOptions'
import { isAdmin, LOCAL_ID } from './Account'
import type { AccountStore } from './AccountStore'
import { hashPassword, newSecret } from './secrets'

/** Gives the local user the name and password of the options or settings. Without them both stay, "local" at first. */
function describeLocal(accounts: AccountStore, { user, account }: ServiceOptions) {
  const local = accounts.find(LOCAL_ID)
  if (!local) return
  const origin_id = account?.name ?? process.env.SERVICE_USER ?? local.profile.origin_id
  const password = account?.password ?? process.env.SERVICE_PASSWORD ?? (local.passwordHash ? undefined : 'local')
  accounts.update(local, {
    profile: { ...local.profile, origin_id, ...user },
    passwordHash: password === undefined ? local.passwordHash : hashPassword(password),
  })
}

/** Brings the accounts in line with the options. The first start also makes the administrator. */
export function setUpAccounts(accounts: AccountStore, options: ServiceOptions): void {
  describeLocal(accounts, options)
  for (const { id, ...profile } of options.colleagues ?? []) {
    if (!accounts.find(id)) accounts.create(profile, undefined, id)
  }

  if (accounts.findByName('admin') || accounts.all().some((account) => account.id !== LOCAL_ID && isAdmin(account)))
    return
  const given = options.adminPassword ?? process.env.SERVICE_ADMIN_PASSWORD
  const password = given ?? newSecret(8)
  accounts.create({ origin_id: 'admin', nickname: '管理员', role: ROLE.ADMIN }, password)
  if (given === undefined) options.showAdminPassword?.(password)
}
