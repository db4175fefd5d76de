import { shallowRef } from 'vue'
import { t } from '@/base/i18n'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { readServerHtml } from '@/comparison/html-viewer/readServerHtml'
import { downloadHTML } from '@/session/api/files'
import { failureMessage } from '@/session/errors/failureMessage'
import type { CompareId } from '@/session/protocol/DiffRecord'
import type { DiffItem } from '@/store/formatDiff'
import { store } from '@/store/store'
import type { PairSource } from './PairSource'
import { readText } from './readText'

const rightTextsOf = (point: DiffItem) => point.right?.map(readText) ?? [readText(point.right_box)]

/** A pair of a workbook, which comes as HTML, and a PDF document. */
export function useHybridPairSource() {
  const result = store.state.hybridRepeatCheckModule
  const loads = new LoadCounter()
  const leftHtml = shallowRef('')

  async function fetchHTMLDocument(compareId: CompareId, fileId: number) {
    try {
      await loads.load('workbook', downloadHTML(compareId, fileId), (bytes) => {
        leftHtml.value = readServerHtml(bytes)
      })
    } catch (failure) {
      throw new Error(`${t('加载 HTML 文档失败')}，${failureMessage(failure)}`)
    }
  }

  const source: PairSource = {
    result,
    reset() {
      loads.reset()
      leftHtml.value = ''
      store.commit('hybridRepeatCheckModule/RESET_DIFF_RESULT')
      store.commit('pdfDiffResultModule/SET_SEARCH_PANEL_VISIBLE', false)
    },
    loadInfo: (compareId) =>
      store.dispatch('hybridRepeatCheckModule/getCompareInfo', { compareId, params: { reverse: false } }),
    loadContent: (compareId) => [
      fetchHTMLDocument(compareId, result.compareDetail.file1_id ?? -1),
      // The module hears only the id that it was first given, which the record may write in another way.
      store.dispatch('hybridRepeatCheckModule/getDiffResult', { compareId: result.activeCompareId ?? compareId }),
    ],
    saveIgnored: (change) => store.dispatch('hybridRepeatCheckModule/updateIgnoreDiffIds', change),
    textOf: (point) => rightTextsOf(point).join(''),
    rightTextsOf,
    leftKeyOf: (point) => JSON.stringify(point.left),
  }

  return { source, leftHtml }
}
