/*
 * Picks from the server's answer about a one-to-many comparison what the store keeps: a flat
 * detail record, the state of the checks and the list of files. Fields are chosen by name for each
 * slot, so whatever else the answer holds is left behind.
 */
import { pickPresent } from '@/base/values/pickPresent'
import type { FileInfo } from '@/session/protocol/CompareInfo'
import type { CompareId } from '@/session/protocol/DiffRecord'
import {
  type OneToMany,
  type OtmCompareInfo,
  type OtmMeta,
  type Slot,
  type SlotFile,
  SUB_FILE_NUMS,
} from '@/session/protocol/OtmCompareInfo'

export interface OtmCompareDetail extends OneToMany, OtmMeta {
  id?: CompareId
}

export interface OtmFileInfo extends FileInfo {
  /** The comparison with this file. Absent for the main file, as is its number. */
  cmpId?: number | null
  subFileNum?: number
}

/**
 * Usable alone, so that the checks' progress can be merged into a stored detail without touching
 * its other fields.
 */
export function getAnalysisStatus({ data }: OtmCompareInfo): OtmCompareDetail {
  return pickPresent(data.one_to_many, ['analysis_errmsgs', 'analysis_phases'])
}

export function getOtmCompareDetail(id: CompareId, info: OtmCompareInfo): OtmCompareDetail {
  // The main slot has a file id and names but no comparison id, which is why the `cmp_id` fields
  // run over `SUB_FILE_NUMS` instead.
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
    // Empty slots are skipped without renumbering: with only `main_ufid` and `sub2_ufid` set, the
    // sub file keeps number 2. Under `is_only_main_file`, a sub slot that repeats an id already
    // listed is dropped; otherwise the same file may appear twice.
    if (!id || (record.is_only_main_file && files.some((listed) => listed.id === id))) return
    const name = info.meta?.[`${slot}_name`] ?? ''
    files.push({ id, name, pageInfo: info[`${file}_page_info`], rangeInfo: info[`${file}_range_info`], ...ofSubFile })
  }

  add('main', 'main_file')
  for (const num of SUB_FILE_NUMS)
    add(`sub${num}`, `file${num}`, { cmpId: record[`sub${num}_cmp_id`], subFileNum: num })
  return files
}
