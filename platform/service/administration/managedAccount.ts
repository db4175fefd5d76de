/*
 * Finds an account by an id of unknown type, compared as text, and throws a 404 when there is
 * none, so callers need no check of their own.
 */
import { ApiError, ErrorType } from '../base/ApiError'
import type { Account } from '../storage/Account'
import type { AccountStore } from '../storage/AccountStore'

/** The account that an administrator's call names. */
export function managedAccount(accounts: AccountStore, id: unknown): Account {
  const account = accounts.find(String(id))
  if (!account) throw new ApiError(404, '用户不存在', ErrorType.NO_SUCH_USER)
  return account
}
