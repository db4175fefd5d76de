import { buildSettings } from '@scripts/buildSettings'
import type { ServerConfig } from '@/session/protocol/ServerConfig'
import type { UserInfoRecord } from '@/session/protocol/UserInfoRecord'
import { ComparisonQueue } from './ComparisonQueue'
import type { ServiceOptions } from './ServiceOptions'
import { AccountStore } from './storage/AccountStore'
import { ComparisonStore } from './storage/ComparisonStore'

const CONFIG = {
  enable_csrf_token: true,
  api_allow_bearer_token: true,
  enable_diff: true,
  enable_folder_compare: true,
  enable_share_api: true,
  compare_list_enable_sse: true,
  export_annotation: true,
  recompare: true,
  diff_similarity: true,
  show_real_cmp_id: true,
  supported_file_types: '.pdf,.docx,.xlsx',
  max_file_size_mb: 200,
  folder_file_limit: 50,
  bondowner_state: 'local',
} satisfies ServerConfig

const USER = {
  id: 1,
  user_id: 1,
  name: '本机用户',
  user_name: '本机用户',
  nickname: '本机用户',
  origin_id: 'local',
  role: 1,
  platform: 'wx',
  expire: null,
  config: { compare_types: ['FILE', 'FOLDER'], enable_compare: true, file_types: ['common'] },
} satisfies UserInfoRecord

/** What the groups of calls share: the settings with their defaults, the stores and the queue. */
export function createContext(options: ServiceOptions) {
  const log = options.log ?? (() => {})
  const comparisons = new ComparisonStore(options.dataDir, log)
  return {
    log,
    comparisons,
    queue: new ComparisonQueue(comparisons, log),
    accounts: new AccountStore(options.dataDir),
    config: { ...CONFIG, ...options.config },
    user: { ...USER, ...options.user },
    account: options.account ?? {
      name: process.env.SERVICE_USER ?? 'local',
      password: process.env.SERVICE_PASSWORD ?? 'local',
    },
    colleagues: options.colleagues ?? [],
    scanDelay: options.scanDelay ?? 3000,
    dataKey: buildSettings().MY_KEY ?? '',
  }
}

export type ServiceContext = ReturnType<typeof createContext>
