import { connectTestSession } from '@tests/session/connectTestSession'
import { setBuildSettings } from '@tests/setBuildSettings'
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { ManagedUser } from '@/session/protocol/ManagedUser'
import { APITypes, ONE_DAY_SECONDS } from './apiAccess'
import {
  buildUserBody,
  findRefusal,
  hasNewAddresses,
  initUserForm,
  reminderStart,
  toUserForm,
  type UserForm,
} from './userForm'
import { validateEmailSuffix } from './validateEmailSuffix'

const noon = dayjs('2031-05-10 12:00')
const dayEnd = (days = 0) => noon.add(days, 'day').endOf('day').valueOf() / 1000

const STORED: ManagedUser = {
  id: 7,
  origin_id: 'li',
  role: 1,
  status: 1,
  expire: noon.unix(),
  config: {
    enable_compare: true,
    channel: 'kept',
    pwd_send_type: 1,
    api_token_enabled: true,
    api_token_expire_seconds: 1.5 * ONE_DAY_SECONDS,
    api_token_allow_endpoints: ['DiffStatusHandler.get'],
  },
}

type Changes = Partial<Omit<UserForm, 'config'>> & { config?: Partial<UserForm['config']> }

function inEdition(APP_DIST = 'ORBEL', enable_similarity = true) {
  setBuildSettings({ APP_DIST })
  connectTestSession({ config: { enable_similarity } })
}

const changed = (form: UserForm, changes: Changes): UserForm => ({
  ...form,
  ...changes,
  config: { ...form.config, ...changes.config },
})

test.each<{ name: string; edition?: string; changes: Changes; body: object; lacks?: string[] }>([
  {
    name: 'untouched: all that is stored goes back, the expiry as the end of its day',
    changes: { password: 'left over' },
    body: { uid: 7, tags: [1], expire: dayEnd(), config: STORED.config },
    lacks: ['name', 'password', 'updatePassword', 'config.token_expire', 'config.email'],
  },
  { name: 'disabled, with an expiry stored in whole seconds', changes: { status: 0 }, body: { status: 0 } },
  {
    name: 'disabled but prolonged',
    changes: { status: 0, expire: noon.add(1, 'day').valueOf() },
    body: { status: 1, expire: dayEnd(1) },
  },
  { name: 'a new password', changes: { updatePassword: true, password: 'new' }, body: { password: 'new' } },
  {
    name: 'by e-mail',
    changes: { updatePassword: true, password: 'new', config: { pwd_send_type: 2, email: '', sale_email: 'a@b.cn' } },
    body: { config: { email: null, sale_email: 'a@b.cn' } },
    lacks: ['password'],
  },
  {
    name: 'tokens for ever',
    changes: { config: { token_expire: 1 } },
    body: { config: { api_token_expire_seconds: null } },
  },
  {
    name: 'no API access',
    changes: { config: { api_token_enabled: false } },
    body: { config: { api_token_expire_seconds: null, api_token_allow_endpoints: [] } },
  },
  {
    name: "a customer's edition opens every endpoint",
    edition: 'NEMBRA',
    changes: {},
    body: { config: { api_token_allow_endpoints: Object.keys(APITypes) } },
  },
])('an edit, $name', ({ edition, changes, body, lacks = [] }) => {
  inEdition(edition)
  const built = buildUserBody(changed(toUserForm(STORED), changes), STORED)
  expect(built).toMatchObject(body)
  for (const key of lacks) expect(built).not.toHaveProperty(key)
})

test('without the repeat check on the server, everybody has the comparison', () => {
  inEdition('SAMBRO', false)
  const forms = [initUserForm(), toUserForm({ ...STORED, config: { enable_compare: false } })]
  expect(forms.map(({ config }) => config.enable_compare)).toEqual([true, true])
})

test.each<[Changes['config'], string | undefined]>([
  [{}, '配置里至少选择一个功能模块'],
  [{ api_token_enabled: true }, '请勾选文档比对或查重模块'],
  [{ enable_similarity: true }, '邮箱发送至少填写一个邮箱'],
  [{ enable_similarity: true, sale_email: 'a@b.cn' }, undefined],
])('a new user with %j is refused with %s', (config, refusal) => {
  inEdition()
  expect(findRefusal(changed(initUserForm(), { config }))).toBe(refusal)
})

test('only addresses that have changed are confirmed again', () => {
  inEdition()
  const stored = { ...STORED, config: { pwd_send_type: 2, email: 'a@b.cn' } }
  const asks = (config: Changes['config']) => hasNewAddresses(changed(toUserForm(stored), { config }), stored)
  expect([asks({ sale_email: '' }), asks({ sale_email: 'c@b.cn' }), asks({ pwd_send_type: 1, email: '' })]).toEqual([
    false,
    true,
    false,
  ])
})

test.each([
  [20, 1],
  [90, 7],
])('an expiry in %i days is reminded of %i days before', (days, before) => {
  const expire = dayjs().add(days, 'day').startOf('day')
  expect(reminderStart(expire.valueOf())).toBe(expire.subtract(before, 'day').endOf('day').valueOf())
})

test.each([
  ['LI@QQ.COM', false],
  ['li@163.cn ', false],
  ['li@qq.com.cn', true],
  ['li@myqq.com', true],
  ['', true],
])('"%s" may be a company\'s address: %s', (address, passes) => {
  expect(validateEmailSuffix(address)).toBe(passes)
})
