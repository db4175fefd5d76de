/*
 * Builds the object through which the service's calls reach their shared state. The order of
 * construction matters: the stores of owned records come first, because the account store is given
 * the ids of their owners, and the task store, the queue and the staff are then built on stores
 * that exist already. Settings are put together last, in layers.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { ServerConfig } from '@/session/protocol/ServerConfig'
import { Conversions } from './conversion/Conversions'
import { ComparisonQueue } from './queue/ComparisonQueue'
import { exportSender } from './queue/exportSender'
import { JobQueue } from './queue/JobQueue'
import type { ServiceOptions } from './ServiceOptions'
import { AccountStore } from './storage/AccountStore'
import { ComparisonStore } from './storage/ComparisonStore'
import { DatasetStore } from './storage/DatasetStore'
import { RecordStore } from './storage/RecordStore'
import type { StoredCompany } from './storage/StoredCompany'
import { setUpAccounts } from './storage/setUpAccounts'
import { TaskStore } from './storage/TaskStore'
import { MakerRecords } from './widgets/MakerRecords'
import { Staff } from './widgets/Staff'

/**
 * The lowest layer of the settings. Any key can be replaced through `options.config`, so code
 * should read the context's `config` and not these values.
 */
const CONFIG = {
  enable_csrf_token: true,
  api_allow_bearer_token: true,
  enable_diff: true,
  enable_folder_compare: true,
  enable_share_api: true,
  compare_list_enable_sse: true,
  export_annotation: true,
  recompare: true,
  copy_text: true,
  file_comment: true,
  element_diff: true,
  enable_compare_feedback: true,
  diff_similarity: true,
  show_real_cmp_id: true,
  user_management: true,
  user_api_token_control: true,
  dashboard_management: true,
  enable_adjust_priority: true,
  supported_file_types: '.pdf,.docx,.xlsx',
  max_file_size_mb: 200,
  folder_file_limit: 50,
  supported_compressed_file_types: '.zip',
  compressed_max_size_mb: 2048,
  compressed_file_max_size_mb: 200,
  enable_similarity: true,
  enable_recheck: true,
  similarity_support_file_types: '.pdf',
  similarity_max_file_size_mb: 200,
  similarity_file_count_limit: 10,
  similarity_default_threshold: 30,
  bondowner_state: 'local',
} satisfies ServerConfig

/** Only one edition has the page that shows a workbook beside a PDF. */
const BASELINE_CONFIG = { supported_benchmark_file_types: '.pdf,.xlsx' } satisfies ServerConfig

/** What the groups of calls share: the settings with their defaults, the stores and the queue. */
export function createContext(options: ServiceOptions) {
  const log = options.log ?? (() => {})
  const comparisons = new ComparisonStore(options.dataDir, log)
  const companies = new RecordStore<StoredCompany>(join(options.dataDir, 'companies'), log)
  const maker = new MakerRecords(options.dataDir, log)
  // Conversions and comparisons are handed this same queue, so a change to it touches both.
  const jobs = new JobQueue(options.workerBundle)
  const conversions = new Conversions(jobs, options.dataDir, log)
  // Every kind of record with an owner belongs in this list, removed comparisons included. A kind
  // left out would hide from the account store an owner who has no other records.
  const owned = [
    ...conversions.all(),
    ...maker.orders.all(),
    ...maker.bills.all(),
    ...comparisons.all(),
    ...comparisons.removed(),
    ...companies.all(),
  ]
  // The Set drops repeats: records of the owners 1, 4 and 1 give [1, 4].
  const accounts = new AccountStore(options.dataDir, [...new Set(owned.map(({ uid }) => uid))])
  setUpAccounts(accounts, options)
  const tasks = new TaskStore(options.dataDir, comparisons, log)
  // In `config` the later spread wins: an `options.config` with `max_file_size_mb: 50` replaces
  // the 200 of the defaults. A condition that is false spreads nothing, so `tasks` is missing, not
  // false, when its folder does not exist at this moment. The delays use `??`, which lets a caller
  // pass 0 for no wait.
  return {
    log,
    dataDir: options.dataDir,
    comparisons,
    tasks,
    datasets: new DatasetStore(options.dataDir, comparisons, log),
    jobs,
    sendExport: exportSender(comparisons.incoming, options.workerBundle),
    queue: new ComparisonQueue(jobs, comparisons, companies, log),
    conversions,
    accounts,
    companies,
    maker,
    staff: new Staff(maker, options.staffDelay ?? 4000, log),
    config: {
      ...CONFIG,
      ...(options.edition === 'RUMIK-VE' && BASELINE_CONFIG),
      ...(existsSync(tasks.folder) && { tasks: true }),
      ...options.config,
    },
    scanAs: options.scanAs,
    scanDelay: options.scanDelay ?? 3000,
    dataKey: options.dataKey ?? '',
  }
}

/**
 * Taken from the returned object, so a store added there is at once part of the type.
 */
export type ServiceContext = ReturnType<typeof createContext>
