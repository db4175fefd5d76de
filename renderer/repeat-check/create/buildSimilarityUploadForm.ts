import { compact, pickBy } from 'lodash-es'
import type { HeldDocument } from './HeldDocument'
import type { ProjectForm } from './ProjectForm'

interface Upload {
  projectId: number
  form: ProjectForm
  /** Sent only while the form asks for a baseline. */
  baseline?: HeldDocument
  documents: readonly HeldDocument[]
  /** The documents' properties go along. */
  withMeta: boolean
}

export function buildSimilarityUploadForm({ projectId, form, documents, withMeta, ...held }: Upload): FormData {
  const baseline = form.useBaseline ? held.baseline : undefined
  const upload = new FormData()
  if (baseline) upload.append('baseline_file', baseline.raw)
  for (const { raw } of documents) upload.append('file', raw)
  if (withMeta) {
    const metas = compact([baseline, ...documents]).flatMap(({ name, meta }) => (meta ? [[name, pickBy(meta)]] : []))
    upload.append('file_meta', JSON.stringify(Object.fromEntries(metas)))
  }
  const config = { similar_threshold: form.similarThreshold / 100, use_rs_quenvar: form.use_rs_quenvar }
  upload.append('config', JSON.stringify(config))
  upload.append('project_id', String(projectId))
  return upload
}
