import { vi } from 'vitest'
import type { SimilarityCompare, SimilarityProject, SimilarityProjectRequest } from '@/session/api/similarity'
import type { Paged } from '@/session/request/types'
import type { ApiClient } from './ApiClient'

type Files = Record<string, Uint8Array<ArrayBuffer>>

/** With `hasBaseline` the first file is the baseline. */
export function projectUpload(id: number, files: Files, hasBaseline = false): FormData {
  const form = new FormData()
  for (const [place, [name, bytes]] of Object.entries(files).entries()) {
    form.append(hasBaseline && place === 0 ? 'baseline_file' : 'file', new Blob([bytes]), name)
  }
  form.append('config', JSON.stringify({ similar_threshold: 0.3, use_rs_quenvar: false }))
  form.append('project_id', String(id))
  return form
}

/** The project and its pairs, once none of them is in progress. */
export async function endedProject(api: ApiClient, id: number) {
  const read = async () => {
    const [project] = (await api.call<Paged<SimilarityProject>>(`GET /similarity/projects?id=${id}`)).items
    return ['finished', 'exception'].includes(project?.status) && project
  }
  const project = await vi.waitUntil(read, { timeout: 90_000 })
  const { items: pairs } = await api.call<Paged<SimilarityCompare>>('POST /compares', { container_id: id, size: 0 })
  return { project, pairs }
}

export async function createRepeatProject(
  api: ApiClient,
  files: Files,
  settings: Partial<SimilarityProjectRequest> = {},
) {
  const { id } = await api.call<{ id: number }>('POST /similarity/projects', {
    name: '滨江路',
    templates: [],
    ...settings,
  })
  await api.call('POST /similarity/projects/upload', projectUpload(id, files, settings.use_baseline))
  return endedProject(api, id)
}
