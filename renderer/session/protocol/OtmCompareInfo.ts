import type { PageInfo, RangeInfo } from './CompareInfo'

export const SUB_FILE_NUMS = [1, 2, 3] as const
type SubFileNum = (typeof SUB_FILE_NUMS)[number]
export type Slot = 'main' | `sub${SubFileNum}`
export type SlotFile = 'main_file' | `file${SubFileNum}`

/** The files ("ufid") and, per sub file, its pair comparison with the main file. */
export interface OneToMany extends Partial<Record<`${Slot}_ufid` | `sub${SubFileNum}_cmp_id`, number | null>> {
  /** The comparison holds the checks of the main document only. */
  is_only_main_file?: boolean
  analysis_errmsgs?: string[]
  /** The `ANALYSIS_STATUS` phases that have finished. */
  analysis_phases?: string[]
}

export interface OtmMeta extends Partial<Record<`${Slot}_name` | `${Slot}_alias`, string>> {
  /** The checks were not run. */
  skip_analysis?: boolean
}

/** A one-to-many comparison as the server describes it. */
export interface OtmCompareInfo
  extends Partial<Record<`${SlotFile}_page_info`, PageInfo[]>>,
    Partial<Record<`${SlotFile}_range_info`, RangeInfo | null>> {
  data: { one_to_many: OneToMany }
  meta?: OtmMeta
}

/** Hides the faulty-wording findings of a source ("mold"), or of one of its codes ("mold_20001"), on these texts. */
export interface WordingIgnoreRule {
  sub_type: string
  contents: string[]
}
