import { compareDataOf } from '@tests/fixtures/openComparison'
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import PdfCompare from '../PdfCompare.vue'
import HybridRepeatCheckCompare from './HybridRepeatCheckCompare.vue'
import PdfDiffCompare from './PdfDiffCompare.vue'
import PdfRepeatCheckCompare from './PdfRepeatCheckCompare.vue'

enableAutoUnmount(afterEach)

const compareData = compareDataOf([], '', '')
const viewerConfig = { leftViewerType: 'html', leftHtmlContent: '' } as const

const withRouter = () => ({
  plugins: [createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })],
})

function recordConsole(): string[] {
  const lines: string[] = []
  for (const level of ['warn', 'error'] as const) {
    const spy = vi.spyOn(console, level).mockImplementation((text) => lines.push(`${level} ${text}`))
    onTestFinished(() => spy.mockRestore())
  }
  return lines
}

test('slots, events, classes and styles pass between page and view; other attributes do not', () => {
  const lines = recordConsole()
  const wrapper = mount(PdfDiffCompare, {
    props: { loading: false, compareData, viewerConfig },
    attrs: { class: 'show-diff-panel', style: '--box-color: red', mode: 'PDF_MULTI' },
    slots: { 'left-toolbar-after-page': () => 'outline', 'compare-container-right': () => h('aside', 'list') },
    global: withRouter(),
  })
  const view = wrapper.getComponent(PdfCompare)
  view.vm.$emit('change-current-diff', 7, 3)

  expect(wrapper.emitted('change-current-diff')).toEqual([[7, 3]])
  expect(wrapper.get('.left-container .document-toolbar').text()).toBe('outline')
  expect(wrapper.get('.diff-result-container.show-diff-panel > aside').text()).toBe('list')
  expect(wrapper.attributes('style')).toContain('--box-color: red')
  expect(view.props('mode')).toBeUndefined()
  expect(lines).toEqual([])
})

test('misuse is reported, and the view is shown all the same, in the mode of the facade', () => {
  const lines = recordConsole()
  const { fileId: _, ...incomplete } = { ...compareData, extra: 1 }
  const repeatCheck = mount(PdfRepeatCheckCompare, {
    props: { loading: false, compareData: incomplete, displayOptions: { isOnlyShowDiffs: true } },
    global: withRouter(),
  })
  const hybrid = mount(HybridRepeatCheckCompare, {
    props: {
      loading: false,
      compareData: { ...incomplete, fileId: {} },
      viewerConfig: { ...viewerConfig, leftViewerType: 'pdf' },
    },
    global: withRouter(),
  })

  expect(lines).toEqual([
    'error [PdfRepeatCheckCompare] compareData 缺少必需字段: fileId',
    'warn [PdfRepeatCheckCompare] displayOptions 包含未知字段: isOnlyShowDiffs',
    'warn [HybridRepeatCheckCompare] compareData 包含未知字段: extra',
    "error [HybridRepeatCheckCompare] viewerConfig.leftViewerType 必须为 'html', 当前值: pdf",
  ])
  expect(repeatCheck.getComponent(PdfCompare).props('mode')).toBe('PDF_SIMILARITY')
  expect(hybrid.getComponent(PdfCompare).props('mode')).toBe('HTML_PDF_SIMILARITY')
})
