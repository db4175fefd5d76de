import type { CompareId } from '@/store/formatDiff'
import { pickPresent } from '@/store/pickPresent'
import type { FileInfo, PageInfo, RangeInfo } from '../CompareInfo'

const SUB_FILE_NUMS = [1, 2, 3] as const
type SubFileNum = (typeof SUB_FILE_NUMS)[number]
type Slot = 'main' | `sub${SubFileNum}`
type SlotFile = 'main_file' | `file${SubFileNum}`

/** The files ("ufid") and, per sub file, its pair comparison with the main file. */
interface OneToMany extends Partial<Record<`${Slot}_ufid` | `sub${SubFileNum}_cmp_id`, number | null>> {
  /** The comparison holds the checks of the main document only. */
  is_only_main_file?: boolean
  analysis_errmsgs?: string[]
  /** The `ANALYSIS_STATUS` phases that have finished. */
  analysis_phases?: string[]
}

interface OtmMeta extends Partial<Record<`${Slot}_name` | `${Slot}_alias`, string>> {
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

export interface OtmCompareDetail extends OneToMany, OtmMeta {
  id?: CompareId
}

export interface OtmFileInfo extends FileInfo {
  /** Both absent for the main file. */
  cmpId?: number | null
  subFileNum?: number
}

/** Hides the faulty-wording findings of a source ("mold"), or of one of its codes ("mold_20001"), on these texts. */
export interface WordingIgnoreRule {
  sub_type: string
  contents: string[]
}

export function getAnalysisStatus({ data }: OtmCompareInfo): OtmCompareDetail {
  return pickPresent(data.one_to_many, ['analysis_errmsgs', 'analysis_phases'])
}

export function getOtmCompareDetail(id: CompareId, info: OtmCompareInfo): OtmCompareDetail {
  const slots = ['main', 'sub1', 'sub2', 'sub3'] as const
  return {
    id,
    ...pickPresent(info.data.one_to_many, [
      ...slots.map((slot) => `${slot}_ufid` as const),
      ...SUB_FILE_NUMS.map((num) => `sub${num}_cmp_id` as const),
      'is_only_main_file',
    ]),
    ...getAnalysisStatus(info),
    ...pickPresent(info.meta ?? {}, [
      ...slots.flatMap((slot) => [`${slot}_name`, `${slot}_alias`] as const),
      'skip_analysis',
    ]),
  }
}

/** The main file, then the sub files. */
export function listOtmFiles(info: OtmCompareInfo): OtmFileInfo[] {
  const record = info.data.one_to_many
  const files: OtmFileInfo[] = []

  const add = (slot: Slot, file: SlotFile, ofSubFile?: Pick<OtmFileInfo, 'cmpId' | 'subFileNum'>) => {
    const id = record[`${slot}_ufid`]
    if (!id || (record.is_only_main_file && files.some((listed) => listed.id === id))) return
    const name = info.meta?.[`${slot}_name`] ?? ''
    files.push({ id, name, pageInfo: info[`${file}_page_info`], rangeInfo: info[`${file}_range_info`], ...ofSubFile })
  }

  add('main', 'main_file')
  for (const num of SUB_FILE_NUMS)
    add(`sub${num}`, `file${num}`, { cmpId: record[`sub${num}_cmp_id`], subFileNum: num })
  return files
}
