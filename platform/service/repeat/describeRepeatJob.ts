import { SIMILARITY_CHECK_MODE } from '@/session/api/codes'
import type { ComparisonJob } from '../compare/ComparisonJob'
import type { KnownCompany } from './findRelatedParties'
import type { ProjectSettings } from './RepeatProject'
import type { RepeatJob } from './runRepeatJob'

/** The job of one pair, from what a comparison's would be. */
export function describeRepeatJob(
  { documents, config, resultPath, idsFrom }: ComparisonJob,
  project: ProjectSettings & { id: number },
  { companies, isLast }: { companies: KnownCompany[]; isLast: boolean },
): RepeatJob {
  const { id, templates, use_baseline, similarity_check_mode: mode } = project
  // In the simple layout the threshold only colours the rate.
  const threshold = mode === SIMILARITY_CHECK_MODE.SIMILAR ? Number(config.similar_threshold) || 0 : 0
  return {
    documents,
    project: {
      id,
      whitelist: templates,
      hasBaseline: use_baseline,
      companies: project.enable_related_party_check ? companies : undefined,
    },
    rule: {
      isExact: mode === SIMILARITY_CHECK_MODE.EXACT,
      minWords: project.min_duplicate_chars,
      minRatio: threshold > 1 ? threshold / 100 : threshold,
    },
    resultPath,
    idsFrom,
    isLast,
  }
}
