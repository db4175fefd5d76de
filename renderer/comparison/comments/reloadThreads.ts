import { showFailure } from '@/session/errors/showFailure'
import type { Side } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'

/** Fetches a document's threads anew. A failure is shown here: whatever was changed before is stored all the same. */
export async function reloadThreads(seat: Side, fileId: number): Promise<void> {
  const { file1_id, file2_id } = store.state.pdfDiffResultModule.compareDetail
  // The page may have moved on to another comparison while the change was under way.
  if (fileId !== (seat === 'left' ? file1_id : file2_id)) return
  try {
    if (file1_id === file2_id) await store.dispatch('pdfDiffResultModule/getSameFilesComments', fileId)
    else await store.dispatch('pdfDiffResultModule/updateCurrentFileComments', { seat, fileId })
  } catch (failure) {
    showFailure(failure)
  }
}
