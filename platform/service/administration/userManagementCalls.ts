import { Router } from 'express'
import { z } from 'zod'
import { PWD_SEND_TYPE, ROLE, USER_STATUS } from '@/session/api/codes'
import type { ManagedUser, ManagedUserConfig } from '@/session/protocol/ManagedUser'
import { ApiError } from '../base/ApiError'
import { answer } from '../http/answer'
import { requireAdmin } from '../http/requireUser'
import { holds } from '../lists/holds'
import { PAGING, pageOf } from '../lists/pageOf'
import type { ServiceContext } from '../ServiceContext'
import type { Account } from '../storage/Account'
import { mailPassword } from './mailPassword'
import { managedAccount } from './managedAccount'

const Texts = z.array(z.string())
/** An e-mail address: without blanks, since it goes into the head of a message. */
const Address = z.string().regex(/^\S*$/).nullable()

const Config = z
  .looseObject({
    file_types: Texts,
    compare_types: Texts,
    enable_compare: z.boolean(),
    enable_similarity: z.boolean(),
    pwd_send_type: z.enum(PWD_SEND_TYPE),
    email: Address,
    sale_email: Address,
    api_token_enabled: z.boolean(),
    api_token_expire_seconds: z.number().min(0).nullable(),
    api_token_allow_endpoints: Texts,
  })
  .partial()

const Fields = z
  .object({
    password: z.string().min(1),
    role: z.enum(ROLE),
    status: z.enum(USER_STATUS),
    expire: z.number().nullable(),
    company: z.string(),
    tags: z.array(z.int()),
    config: Config,
  })
  .partial()

const NewUser = Fields.extend({ name: z.string().trim().min(1).max(100) })
const EditedUser = Fields.extend({ uid: z.coerce.number() })
const Search = z.object({ ...PAGING, name: z.string().default('') })

const isMailed = (config?: ManagedUserConfig) => config?.pwd_send_type === PWD_SEND_TYPE.email

/** Where the password goes; empty when it is handed over by hand. */
const recipientsOf = (config?: ManagedUserConfig) =>
  isMailed(config) ? [config?.email, config?.sale_email].join() : ''

function toManagedUser({ id, status, profile }: Account): ManagedUser {
  const { origin_id, role = ROLE.USER, expire, company, tags, config } = profile
  // an account has API access until it is taken away, but the dialog would show a missing key as "off"
  return { id, origin_id, role, status, expire, company, tags, config: { api_token_enabled: true, ...config } }
}

export function userManagementCalls({ accounts, dataDir }: ServiceContext): Router {
  function add({ name, password, status = USER_STATUS.ACTIVE, ...profile }: z.infer<typeof NewUser>) {
    // checked before a message goes out
    accounts.requireFreeName(name)
    const chosen = isMailed(profile.config) ? mailPassword(dataDir, name, profile.config) : password
    if (!chosen) throw new ApiError(400, '密码不能为空')
    const account = accounts.create({ origin_id: name, ...profile }, chosen)
    accounts.update(account, { status })
    return account
  }

  /** Changes an account. What the body leaves out stays. New recipients get a new password. */
  function edit(account: Account, { password, status, ...changes }: z.infer<typeof Fields>) {
    const before = account.profile
    const config = { ...before.config, ...changes.config }
    const needsMail = isMailed(config) && recipientsOf(config) !== recipientsOf(before.config)
    const chosen = needsMail ? mailPassword(dataDir, before.origin_id, config) : password
    accounts.update(account, { status: status ?? account.status, profile: { ...before, ...changes, config } })
    if (chosen) accounts.setPassword(account, chosen)
  }

  return Router()
    .use('/user_management', requireAdmin)
    .get('/user_management', ({ query }, response) => {
      const { name, ...paging } = Search.parse(query)
      const found = accounts.all().filter(({ profile }) => holds(name, profile.origin_id))
      answer(response, pageOf(found.map(toManagedUser).reverse(), paging))
    })
    .post('/user_management', ({ body }, response) => answer(response, toManagedUser(add(NewUser.parse(body)))))
    .put('/user_management', ({ body }, response) => {
      const { uid, ...fields } = EditedUser.parse(body)
      const account = managedAccount(accounts, uid)
      if (account === response.locals.access.account) {
        if (fields.status === USER_STATUS.DISABLED) throw new ApiError(409, '不能停用自己的账号')
        if ((fields.role ?? ROLE.ADMIN) !== ROLE.ADMIN) throw new ApiError(409, '不能取消自己的管理员权限')
      }
      edit(account, fields)
      answer(response, toManagedUser(account))
    })
    .delete('/user_management', ({ query }, response) => {
      const account = managedAccount(accounts, query.uid)
      if (account === response.locals.access.account) throw new ApiError(409, '不能删除自己的账号')
      accounts.remove(account)
      answer(response)
    })
    .post('/user_management/:id/send-reset-pwd-email', ({ params }, response) => {
      const account = managedAccount(accounts, params.id)
      accounts.setPassword(account, mailPassword(dataDir, account.profile.origin_id, account.profile.config))
      answer(response)
    })
}
