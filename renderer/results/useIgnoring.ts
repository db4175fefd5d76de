import { t } from '@/base/i18n'
import { failureMessage } from '@/session/errors/failureMessage'
import { seeThrough } from '@/session/errors/seeThrough'
import type { CompareId, DiffId } from '@/session/protocol/DiffRecord'
import type { FilesInfo } from '@/store/modules/getFilesInfo'
import { type IgnoringChange, isIgnoredByNow } from '@/store/modules/saveIgnoredDiffs'

export interface IgnoringSource {
  /** The state of the store module that holds the shown result. */
  result: {
    compareDetail: { id?: CompareId; file1_id?: number; file2_id?: number }
    filesInfo: FilesInfo
    ignoreDiffIds: readonly DiffId[]
  }
  saveIgnored(change: IgnoringChange): Promise<unknown>
}

/**
 * Ignores a difference or repeat point of the shown result, with those that go along with it, or restores them.
 * Nobody has to wait for the server: the user may click on, or leave.
 */
export function useIgnoring({ result, saveIgnored }: IgnoringSource) {
  return function toggleIgnored(id: DiffId, ids: readonly DiffId[] = [id]) {
    const { compareDetail, filesInfo } = result
    seeThrough(saveIgnored({ ids, ignores: !isIgnoredByNow(result, id) }), {
      describe(failure) {
        const names = [compareDetail.file1_id, compareDetail.file2_id].map((file = -1) => filesInfo[file]?.name)
        const reason = `${t('忽略或恢复的内容未全部保存')}，${failureMessage(failure)}`
        return [reason, t('比对ID: ') + compareDetail.id, names.join(' / ')].join('\n')
      },
    })
  }
}
