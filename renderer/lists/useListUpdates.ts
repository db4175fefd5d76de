import { onScopeDispose } from 'vue'
import { polling } from '@/base/timing/polling'
import { useLifetime } from '@/base/timing/useLifetime'
import {
  isDiffResultReadyStatus,
  isFailedStatus,
  isNeedFreshFileStatus,
  isWaitUploadStatus,
} from '@/session/api/comparePredicates'
import { setUploadingCompareInfo } from '@/session/api/compareStatus'
import { featurePerimeter } from '@/session/perimeters'
import type { CompareListQuery, CompareRecord } from '@/session/protocol/CompareRecord'
import { markCheckedFiles } from '@/store/modules/projectListModule'
import { store } from '@/store/store'
import { useListLoads } from './useListLoads'
import { useListRows } from './useListRows'

const POLL_DELAY_MS = 5000
/** A stream that has ended is not reopened, and one that a proxy holds back looks open. */
const BACKUP_PERIOD_MS = 10_000

function needsRefreshing(row: CompareRecord): boolean {
  return Boolean(isNeedFreshFileStatus(row) || row.toUpload || isFailedStatus(row) || isDiffResultReadyStatus(row))
}

/** Makes a row of the stream what the store makes of a fetched one. */
function withClientFields(row: CompareRecord): CompareRecord {
  const { projectListModule, uploadFilesModule } = store.state
  const marked = { ...row, re_parsing: false }
  markCheckedFiles(marked, projectListModule.compareCheckedFiles)
  return setUploadingCompareInfo(marked, uploadFilesModule.needUploadFiles)
}

/** The rows of the comparison list, kept current by the server's event stream or by polling. */
export function useListUpdates(selection: object, getQuery: () => Promise<CompareListQuery>) {
  const { rows, total, setPage, changeRow, patchRow } = useListRows()
  const { isLoading, failure, load, refresh, hasOpenStream } = useListLoads({
    selection,
    getQuery,
    fetchPage: (query) => store.dispatch('projectListModule/getFileList', query),
    showPage: (page) => setPage(page.items.map(withClientFields), page.total),
    showUpdate: (row) => changeRow(row.id, () => withClientFields(row)),
  })
  const hasStreams = featurePerimeter.enableCompareListEventStream()
  const needFreshFileList = () => rows.value.some(needsRefreshing)

  // For as long as the list is shown: its rows wait for their end also after a load that failed.
  const refreshing = polling(() => needFreshFileList() && refresh(), hasStreams ? BACKUP_PERIOD_MS : POLL_DELAY_MS, {
    leading: false,
    queue: !hasStreams,
  })
  onScopeDispose(refreshing)

  /** The server keeps only the newest lists live. The one that is looked at again has to be among them. */
  function becomeLiveAgain() {
    if (document.hidden || !hasStreams || hasOpenStream() || isLoading.value) return
    if (needFreshFileList() || rows.value.some(isWaitUploadStatus)) load({ loading: false, quiet: true })
  }
  const signal = useLifetime()
  document.addEventListener('visibilitychange', becomeLiveAgain, { signal })
  // windows side by side are all visible
  window.addEventListener('focus', becomeLiveAgain, { signal })

  return { rows, total, isLoading, failure, loadList: load, patchRow }
}
