import { expect, test, vi } from 'vitest'
import { GlobalAppOptions } from '../GlobalAppOptions'
import type { DocumentSource } from '../library/requestDocumentSource'
import { JsonPrefetchStrategy, type PageDataSource } from '.'

const RANGED: DocumentSource = { isRangeSupported: true, address: '', size: 100 }
const list: PageDataSource = async () => ({ ranges: { 2: [[10, 19]], 3: [] }, numPages: 3 })

function createStrategy(getDocData: PageDataSource, source = RANGED) {
  const appOptions = new GlobalAppOptions()
  appOptions.setAll({ defaultUrl: '/a.pdf', pdfBugEnabled: true, resolvePageDataUrl: (url: string) => `${url}/pages` })
  const prefetchPageData = vi.fn(async () => {})
  const strategy = new JsonPrefetchStrategy({ appOptions, prefetchPageData }, getDocData)
  strategy.setLoadingTask({ source: Promise.resolve(source), prefetchPageData })
  return { strategy, prefetchPageData }
}

test('a listed page is fetched once from the absolute page-data address, others not at all', async () => {
  const { strategy, prefetchPageData } = createStrategy(list)
  await Promise.all([2, 2, 3, 4].map((page) => strategy.ensurePageData(page)))
  await strategy.ensurePageData(2)
  expect(prefetchPageData).toHaveBeenCalledExactlyOnceWith({
    ranges: [{ begin: 10, end: 19 }],
    pageNumber: 2,
    cause: 'ensurePage2',
    supportMultipleRange: false,
    pdfUrl: `${location.origin}/a.pdf/pages`,
  })
})

test('the first view is the structure, the first page and the last', async () => {
  const range = [[0, 9]] as const
  const ranges = { 0: range, 1: range, 2: range, 3: range }
  const { strategy, prefetchPageData } = createStrategy(() => ({ ranges, numPages: 3 }))
  await strategy.ensureFirstView()
  expect(prefetchPageData.mock.calls).toMatchObject([0, 1, 3].map((pageNumber) => [{ pageNumber }]))
})

test.each<{ name: string; getDocData: PageDataSource; source?: DocumentSource }>([
  { name: 'the list cannot be had', getDocData: () => Promise.reject(new Error('offline')) },
  { name: 'the file came whole', getDocData: list, source: { isRangeSupported: false, bytes: new Uint8Array(1) } },
])('a page opens without a prefetch when $name', async ({ getDocData, source }) => {
  const { strategy, prefetchPageData } = createStrategy(getDocData, source)
  await strategy.ensurePageData(2)
  expect(prefetchPageData).not.toHaveBeenCalled()
})
