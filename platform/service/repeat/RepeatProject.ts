import { z } from 'zod'
import { SIMILARITY_CHECK_MODE } from '@/session/api/codes'
import type { FileMeta } from '@/session/api/similarity'
import { SEED_LENGTH } from './SeedPlaces'

export const ProjectName = z.string().refine((name) => name.trim().length >= 1 && name.trim().length <= 50)

/** What a project is created with. Only the dialog's baseline layout sends a mode. */
export const ProjectSettings = z.object({
  /** The whitelist. */
  templates: z.array(z.string()).default([]),
  similarity_check_mode: z.enum(SIMILARITY_CHECK_MODE).optional(),
  use_baseline: z.boolean().default(false),
  min_duplicate_chars: z.int().min(SEED_LENGTH).max(100).default(12),
  enable_related_party_check: z.boolean().default(false),
})
export type ProjectSettings = z.infer<typeof ProjectSettings>

/** What a repeat-check project has beyond a comparison's fields. */
export interface RepeatProject extends ProjectSettings {
  /** Stored once, in the project's folder. A baseline is the first. */
  documents: { name: string; meta?: FileMeta }[]
  renamed_utc?: number
}
