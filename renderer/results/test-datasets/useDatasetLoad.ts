import { shallowRef, watch } from 'vue'
import { type FixResult, getTestDatasetPdfURL, type TestDatasetDetail } from '@/session/api/testDatasets'
import type { Side } from '@/session/protocol/DiffRecord'
import { type DiffItem, formatMixedDiffData } from '@/store/formatDiff'
import { store } from '@/store/store'
import { useNewestLoad } from '../useNewestLoad'

/** A test set's files have no ids of their own. */
export const FILE1_ID = 1
export const FILE2_ID = 2

export interface LoadedDataset {
  detail: TestDatasetDetail
  diffResult: (DiffItem & { fix_result?: FixResult })[]
  documentURL: Record<Side, string>
}

/** Loads a test set, and another one whenever the id changes. */
export function useDatasetLoad(datasetId: () => string) {
  const loaded = shallowRef<LoadedDataset>()

  function unload() {
    loaded.value = undefined
    store.commit('testDatasetsModule/RESET_DETAIL')
  }

  async function load(isLate: () => boolean) {
    const id = datasetId()
    const [detail, data] = await Promise.all([
      store.dispatch('testDatasetsModule/getDetail', id),
      store.dispatch('testDatasetsModule/getDatasetData', id),
    ])
    if (isLate()) return
    store.commit('pdfDiffResultModule/SET_DIFF_FILE_OCR', { left_ocr: {}, right_ocr: {} })
    const records = (data?.result ?? []).flatMap((record) => ('type' in record ? { ...record } : []))
    loaded.value = {
      detail: detail ?? {},
      diffResult: formatMixedDiffData(records, FILE1_ID, FILE2_ID),
      documentURL: { left: getTestDatasetPdfURL(id, 'file1'), right: getTestDatasetPdfURL(id, 'file2') },
    }
  }

  const { progress, init } = useNewestLoad({ load, unload })
  watch(datasetId, init, { immediate: true })

  return { loaded, progress, init }
}
