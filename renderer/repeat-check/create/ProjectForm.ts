import { SIMILARITY_CHECK_MODE } from '@/session/api/codes'
import type { SimilarityProject } from '@/session/api/similarity'
import type { ServerConfig } from '@/session/protocol/ServerConfig'
import { toPercent } from '../projects/thresholdPercent'

export interface IgnoredText {
  id: string
  text: string
}

/** The settings of a project, as the dialog holds them. */
export interface ProjectForm {
  projectName: string
  /** One of `SIMILARITY_CHECK_MODE`. */
  similarityCheckMode: number
  useBaseline: boolean
  enable_related_party_check: boolean
  minDuplicateChars: number
  /** In percent. */
  similarThreshold: number
  use_rs_quenvar: boolean
  /** The whitelist. */
  ignores: IgnoredText[]
}

const DEFAULT_MIN_DUPLICATE_CHARS = 12
/** In percent, for a server that names none. */
const DEFAULT_THRESHOLD = 30

/** The form of a new project or, with `project`, of one that still waits for its documents. */
export function initialProjectForm(server: ServerConfig, project?: SimilarityProject): ProjectForm {
  const config = project?.config ?? {}
  const threshold = config.similar_threshold ?? server.similarity_default_threshold ?? DEFAULT_THRESHOLD
  return {
    projectName: project?.name ?? '',
    similarityCheckMode: config.similarity_check_mode ?? SIMILARITY_CHECK_MODE.SIMILAR,
    useBaseline: config.use_baseline ?? false,
    enable_related_party_check: config.enable_related_party_check ?? false,
    minDuplicateChars: config.min_duplicate_chars ?? DEFAULT_MIN_DUPLICATE_CHARS,
    similarThreshold: threshold < 1 ? toPercent(threshold) : threshold,
    use_rs_quenvar: (project ? config.cmp_config?.use_rs_quenvar : server.use_rs_quenvar) ?? false,
    ignores: [],
  }
}
