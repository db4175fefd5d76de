import { reactive, shallowRef } from 'vue'
import { t } from '@/base/i18n'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { reportOutcome } from '@/session/errors/reportOutcome'
import { showFailure } from '@/session/errors/showFailure'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import type { FolderMatchData } from '@/store/modules/projectListModule'
import { store } from '@/store/store'
import { offersLayoutChoices } from '@/upload/offersLayoutChoices'
import type { UploadCompareInfo } from '@/upload/UploadCompareInfo'
import { compareInfoOf } from './useUploadDialog'

/** A confirmed pair of unpacked files. Its other fields identify the files to the server. */
interface NamedPair {
  file1_name: string
  file2_name: string
}

/** The names of the files that are laid out in columns: left, then right. */
type ColumnMarks = [left: string[], right: string[]]

function toFilePairs(pairs: readonly NamedPair[], [left, right]: ColumnMarks): object[] {
  return pairs.map(({ file1_name, file2_name, ...files }) => ({
    ...files,
    ...(offersLayoutChoices() && {
      file1_column: Number(left.includes(file1_name)),
      file2_column: Number(right.includes(file2_name)),
    }),
  }))
}

export type MatchedPairs = ReturnType<typeof useMatchedPairs>

/** Confirming the pairs that the server has proposed for two archives. `opening` is set while the user is asked. */
export function useMatchedPairs() {
  const opening = shallowRef<FolderMatchData & { compareInfo: UploadCompareInfo }>()
  const matchFilesColumn = shallowRef<ColumnMarks>([[], []])
  const isSubmitting = shallowRef(false)
  const loads = new LoadCounter(useLifetime())

  async function open(row: CompareRecord) {
    try {
      // only of the row that was clicked last: the open dialog must not go over to another comparison
      await loads.load('pairs', store.dispatch('projectListModule/getMatchedFilesData', row.id), (matches) => {
        matchFilesColumn.value = [[], []]
        opening.value = { ...matches, compareInfo: compareInfoOf(row) }
      })
    } catch (failure) {
      showFailure(failure)
    }
  }

  function close() {
    opening.value = undefined
  }

  async function submit({ compareId, data }: { compareId: number; data: NamedPair[] }, config: CompareConfig) {
    const file_pairs = toFilePairs(data, matchFilesColumn.value)
    const request = { id: compareId, data: { config, file_pairs } }
    isSubmitting.value = true
    const isTaken = await reportOutcome(store.dispatch('projectListModule/submitMatchCompare', request), t('提交成功'))
    isSubmitting.value = false
    if (isTaken) close()
  }

  return reactive({ opening, matchFilesColumn, isSubmitting, open, close, submit })
}
