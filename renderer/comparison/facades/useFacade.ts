import { computed, type EmitFn, type Ref, useAttrs } from 'vue'
import type PdfCompare from '../PdfCompare.vue'
import type { PdfCompareEvents } from '../PdfCompareProps'

type Listeners = { [Name in keyof PdfCompareEvents]: (...args: PdfCompareEvents[Name]) => void }

/** What the three facades have in common: what they hand on to the view, and what all of them show of it. */
export function useFacade(
  pdfCompare: Readonly<Ref<InstanceType<typeof PdfCompare> | null>>,
  emit: EmitFn<PdfCompareEvents>,
) {
  const attrs = useAttrs()
  const listeners: Listeners = {
    'change-current-diff': (id, index) => emit('change-current-diff', id, index),
    'change-current-diff-index': (index) => emit('change-current-diff-index', index),
    'document-ready': () => emit('document-ready'),
    'only-diff-dom-ready': () => emit('only-diff-dom-ready'),
    'only-load-right-file': () => emit('only-load-right-file'),
    'update-check-diff-data': (check) => emit('update-check-diff-data', check),
    'change-right-diff-document': (subFileNum) => emit('change-right-diff-document', subFileNum),
    'diff-icon-click': () => emit('diff-icon-click'),
    'ignore-diff-id': (id) => emit('ignore-diff-id', id),
    'page-changed': (pageNumber) => emit('page-changed', pageNumber),
    'change-excel-table': (sheet, side) => emit('change-excel-table', sheet, side),
  }

  return {
    listeners,
    /** The only attributes of the page that reach the view. */
    look: (): Record<string, unknown> => ({ class: attrs.class, style: attrs.style }),
    members: {
      pdfCompare,
      documentReady: computed(() => pdfCompare.value?.documentReady ?? { left: false, right: false }),
      diffControlBarRef: computed(() => pdfCompare.value?.diffControlBarRef),
      pdfViewer1: computed(() => pdfCompare.value?.pdfViewer1),
      pdfViewer2: computed(() => pdfCompare.value?.pdfViewer2),
      refreshDefaultSvgPolyLine: () => pdfCompare.value?.refreshDefaultSvgPolyLine(),
    },
  }
}
