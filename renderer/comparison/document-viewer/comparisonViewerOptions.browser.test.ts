import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import type { RangeInfo } from '@/session/protocol/CompareInfo'
import { comparisonViewerOptions } from './comparisonViewerOptions'

const rangeInfo: RangeInfo = { 0: [[0, 99]], 2: [[100, 199]], 10: [[200, 299]] }

test.each([
  { name: 'a server without ranges', isRangeLoadOn: false, rangeInfo, disableRange: true },
  { name: 'a file whose ranges are not known', isRangeLoadOn: true },
  { name: 'the desktop client', isRangeLoadOn: true, rangeInfo, desktop: 'true' },
  { name: 'a browser', isRangeLoadOn: true, rangeInfo, prefetched: { ranges: rangeInfo, numPages: 10 } },
])('loading by ranges: $name', async ({ desktop = 'false', disableRange, prefetched, ...file }) => {
  setBuildSettings({ APP_IS_DESKTOP: desktop })
  const options = comparisonViewerOptions({ pdfUrl: '/a.pdf', scale: 1, ...file })
  expect(options.disableRange).toBe(disableRange)
  expect(await options.prefetchPageData?.('/a.pdf')).toEqual(prefetched)
})
