import type { SimilarityProjectRequest } from '@/session/api/similarity'
import type { ProjectForm } from './ProjectForm'

/** The threshold is not part of it: that travels with the documents. */
export function buildSimilarityProjectRequest(form: ProjectForm, isBaselineLayout: boolean): SimilarityProjectRequest {
  return {
    name: form.projectName,
    templates: form.ignores.map(({ text }) => text.trim()).filter(Boolean),
    ...(isBaselineLayout && {
      similarity_check_mode: form.similarityCheckMode,
      use_baseline: form.useBaseline,
      min_duplicate_chars: form.minDuplicateChars,
      enable_related_party_check: form.enable_related_party_check,
    }),
  }
}
