/*
 * Sends comparisons to be analysed again, either at once or after a dialog has collected the
 * options. handelReAnalysis remembers the row and fills the dialog's defaults, submit turns the
 * chosen values into a request for that same row, and both paths end in startReAnalysis. From
 * there the request goes through the sub-list that findSubList returns or, where there is none, to
 * the store, after which the outer list is fetched again.
 */
import { nextTick, reactive, shallowRef } from 'vue'
import { isFolder } from '@/session/api/comparePredicates'
import { isEdition } from '@/session/edition'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import { store } from '@/store/store'
import { type DiffOptionValues, useDiffConfig } from '@/upload/diff-options'
import type { ReAnalysisRequest } from '../listFunctions'
import type { CompareList } from '../useCompareList'
import { useExpandedRows } from '../useExpandedRows'
import type { FindSubList } from '../useFolderList'
import { type ReAnalysisMark, requestReAnalysis } from './requestReAnalysis'

/** Analysing a comparison again, and the state of the dialog that asks for the options. */
export function useReAnalysis(list: CompareList, findSubList: FindSubList) {
  const { ocrConfig, getDefaultRecompareConfig, mergeConfig, formatterRecompareConfig } = useDiffConfig()
  const expandRowKeys = useExpandedRows()
  const isDialogVisible = shallowRef(false)
  const defaultConfig = shallowRef<DiffOptionValues>({})
  // Set when the dialog opens and cleared by submit, so it ties the chosen options to the row that
  // asked for them.
  let askedFor: CompareRecord | undefined

  const reAnalysis = (request: ReAnalysisRequest) => store.dispatch('projectListModule/reAnalysis', request)

  async function startReAnalysis(row: CompareRecord, { data, params }: Omit<ReAnalysisRequest, 'id'>) {
    const { id } = row
    if (isFolder(row)) {
      // This replaces the expanded keys, so other open folders close. The tick lets Vue render the
      // opened folder before findSubList looks for its sub-list.
      expandRowKeys.value = [id]
      await nextTick()
    }
    const subList = findSubList(isFolder(row) ? id : row.parent)
    const markRow = (mark: ReAnalysisMark) => list.patchRow(id, mark)
    // With a sub-list the fetch below follows once setReParsing resolves; without one, a falsy
    // result of requestReAnalysis ends here and nothing is fetched.
    if (subList) await subList.setReParsing(id, data, params)
    else if (!(await requestReAnalysis(() => reAnalysis({ id, data, params }), markRow))) return
    list.fetchFileList()
  }

  async function handelReAnalysis(row: CompareRecord) {
    const { config } = row
    // HTML comparisons skip the dialog and send this one flag as their whole config.
    if (config?.is_html_compare) return startReAnalysis(row, { data: { config: { is_html_compare: true } } })

    const values = getDefaultRecompareConfig()
    if (config) mergeConfig(values, config)
    // Comes after the merge so that the row's own file type has the last word, except in these two
    // editions, where the merged value stands.
    if (config?.file_type && !isEdition('SAMBRO', 'ORBEL')) values.file_type = config.file_type
    askedFor = row
    defaultConfig.value = values
    isDialogVisible.value = true
  }

  function submit(values: DiffOptionValues, { forceOcr }: { forceOcr: boolean }) {
    if (!askedFor) return
    const data = { config: formatterRecompareConfig(values) }
    startReAnalysis(askedFor, { data, params: { force_ocr: forceOcr ? 1 : 0 } })
    // the dialog can still be clicked while it fades
    askedFor = undefined
  }

  return reactive({ ocrConfig, isDialogVisible, defaultConfig, reAnalysis, handelReAnalysis, submit })
}
