import dayjs from 'dayjs'
import { cloneDeep } from 'lodash-es'
import { t } from '@/base/i18n'
import { COMPARE_FILE_TYPES, COMPARE_OPTIONS, PWD_SEND_TYPE, ROLE, USER_STATUS } from '@/session/api/codes'
import { isEdition } from '@/session/edition'
import { featurePerimeter, platformPerimeter } from '@/session/perimeters'
import type { ManagedUser, ManagedUserConfig, WrittenUser } from '@/session/protocol/ManagedUser'
import { type ApiAccessForm, toApiAccessForm, writeApiAccess } from './apiAccess'

export const USER_CATEGORY = { REGULAR: 1, TRIAL: 2 }

/** What the user dialog holds. `expire` and `config.notify_date` are in milliseconds, as the pickers give them. */
export interface UserForm {
  name: string
  password: string
  /** When a user is edited: whether `password` replaces the stored one. */
  updatePassword: boolean
  role: number
  status: number
  company?: string
  /** One of `USER_CATEGORY`. */
  tags: number
  expire: number | null
  config: ManagedUserConfig & ApiAccessForm
}

export const isMailed = (config?: ManagedUserConfig) => config?.pwd_send_type === PWD_SEND_TYPE.email

/** The form of a new user. */
export function initUserForm(): UserForm {
  return {
    name: '',
    password: '',
    updatePassword: false,
    role: ROLE.USER,
    status: USER_STATUS.ACTIVE,
    company: '',
    tags: USER_CATEGORY.REGULAR,
    expire: null,
    config: {
      file_types: Object.keys(COMPARE_FILE_TYPES),
      compare_types: Object.keys(COMPARE_OPTIONS),
      enable_compare: !featurePerimeter.enableRepeatCheck(),
      enable_similarity: false,
      email: null,
      sale_email: null,
      pwd_send_type: isEdition('ORBEL') ? PWD_SEND_TYPE.email : PWD_SEND_TYPE.manual,
      expire_notify: false,
      notify_modes: [],
      notify_date: null,
      notify_frequency: platformPerimeter.isCustomer() ? 'month' : '',
      ...toApiAccessForm(),
    },
  }
}

export const toMilliseconds = (seconds?: number | null) => (seconds ? Math.round(seconds * 1000) : null)

/** The last millisecond of that day, in seconds. */
const toDayEnd = (time: number) => dayjs(time).endOf('day').valueOf() / 1000

export function toUserForm({ origin_id, role, status, company, tags, expire, config }: ManagedUser): UserForm {
  return {
    ...initUserForm(),
    name: origin_id,
    role,
    status,
    company,
    tags: tags?.[0] ?? USER_CATEGORY.REGULAR,
    expire: toMilliseconds(expire),
    config: {
      file_types: Object.keys(COMPARE_FILE_TYPES),
      email: null,
      sale_email: null,
      ...cloneDeep(config),
      ...toApiAccessForm(config),
      notify_date: toMilliseconds(config?.notify_date),
      ...(!featurePerimeter.enableRepeatCheck() && { enable_compare: true }),
    },
  }
}

/** When reminders begin: a week before the expiry, or a day before one that is less than a month away. */
export function reminderStart(expire: number): number {
  const end = dayjs(expire).endOf('day')
  const months = end.diff(dayjs().endOf('day'), 'month')
  return end.subtract(months < 1 ? 1 : 7, 'day').valueOf()
}

/** Why a form whose single fields are in order cannot be saved, if so. */
export function findRefusal({ config }: UserForm): string | undefined {
  if (!config.enable_compare && !config.enable_similarity) {
    return config.api_token_enabled ? t('请勾选文档比对或查重模块') : t('配置里至少选择一个功能模块')
  }
  return isMailed(config) && !config.email && !config.sale_email ? t('邮箱发送至少填写一个邮箱') : undefined
}

/** Whether saving sends a password to addresses that the administrator has not confirmed before. */
export function hasNewAddresses({ config }: UserForm, stored?: ManagedUser): boolean {
  const differs = (key: 'email' | 'sale_email') => (config[key] || null) !== (stored?.config?.[key] || null)
  return isMailed(config) && (differs('email') || differs('sale_email'))
}

/** The body that saves the form: as an edit of `stored`, or without it as a new user. */
export function buildUserBody(form: UserForm, stored?: ManagedUser): WrittenUser {
  const { name, password, updatePassword, role, company, tags, expire } = form
  const { email, sale_email, notify_date, ...config } = writeApiAccess(cloneDeep(form.config))
  // By day: a stored expiry need not be the last millisecond of its day.
  const isProlonged = expire && !dayjs(expire).isSame(toMilliseconds(stored?.expire), 'day')
  return {
    ...(stored ? { uid: stored.id } : { name }),
    ...(!isMailed(config) && (!stored || updatePassword) && { password }),
    role,
    company,
    tags: [tags],
    status: isProlonged ? USER_STATUS.ACTIVE : form.status,
    ...(expire && { expire: toDayEnd(expire) }),
    config: {
      ...config,
      ...(isMailed(config) && { email: email || null }),
      sale_email: sale_email || null,
      notify_date: notify_date ? toDayEnd(notify_date) : null,
    },
  }
}
