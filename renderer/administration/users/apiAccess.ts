import { t } from '@/base/i18n'
import { platformPerimeter } from '@/session/perimeters'
import type { ManagedUserConfig } from '@/session/protocol/ManagedUser'

export const ONE_DAY_SECONDS = 86_400

export const TOKEN_EXPIRE = { NEVER: 1, DAYS: 2 }

/** The endpoints that a token can be limited to, by the key that the server knows them by. */
export const APITypes = {
  'DiffUploadHandler.post': t('创建比对任务'),
  'DiffStatusHandler.get': t('比对任务状态'),
  'DiffDetailsHandler.get': t('获取json格式比对结果'),
  'DiffDownloadExcelHandler.get': t('获取excel格式比对结果'),
  'ShareCompareHandler.post': t('创建比对结果分享链接'),
  'ShareCompareHandler.get': t('获取比对结果分享链接'),
  'ShareCompareHandler.delete': t('删除比对结果分享链接'),
}

/** A user's API access as the dialog holds it. */
export interface ApiAccessForm {
  api_token_enabled: boolean
  /** One of `TOKEN_EXPIRE`. Never sent. */
  token_expire: number
  /** In days here. */
  api_token_expire_seconds: number | null
  api_token_allow_endpoints: string[]
}

export function toApiAccessForm(config: ManagedUserConfig = {}): ApiAccessForm {
  const seconds = config.api_token_expire_seconds ?? 0
  return {
    api_token_enabled: config.api_token_enabled ?? false,
    token_expire: seconds > 0 ? TOKEN_EXPIRE.DAYS : TOKEN_EXPIRE.NEVER,
    api_token_expire_seconds: seconds > 0 ? seconds / ONE_DAY_SECONDS : 1,
    api_token_allow_endpoints: [...(config.api_token_allow_endpoints ?? [])],
  }
}

/** The configuration with its API fields as the server takes them. */
export function writeApiAccess({ token_expire, ...config }: ManagedUserConfig & ApiAccessForm): ManagedUserConfig {
  if (!config.api_token_enabled) return { ...config, api_token_expire_seconds: null, api_token_allow_endpoints: [] }
  const days = token_expire === TOKEN_EXPIRE.DAYS ? config.api_token_expire_seconds : null
  return {
    ...config,
    api_token_expire_seconds: days && Math.round(days * ONE_DAY_SECONDS),
    api_token_allow_endpoints: platformPerimeter.isCustomer()
      ? Object.keys(APITypes)
      : config.api_token_allow_endpoints,
  }
}
