import { mountInPage } from '@tests/harness/mountInPage'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import DifferenceListPanel from '@/results/difference-list/DifferenceListPanel.vue'
import { fetchDiffContexts } from '@/session/api/compareResults'
import type { DiffContext } from '@/session/protocol/DiffContext'
import { deepFreeze, formatDiffData } from '@/store/formatDiff'
import { store } from '@/store/store'

vi.mock('@/session/api/compareResults', { spy: true })

const context = (): DiffContext => ({
  diffs: [{ left: { text: '总价款为捌拾万元', page0: [[0, 0, 9, 9]] }, right: { text: '总价款为玖拾万元' } }],
})

/** Milliseconds from opening the list at the last of `count` differences until that one is shown. */
async function openAtLast(count: number): Promise<number> {
  const records = Array.from({ length: count }, (_, id) => ({ id, type: 'chars_change' }))
  const props = { filteredDiffResult: deepFreeze(formatDiffData(records, 1, 2)), currentDiffIndex: count - 1 }
  store.commit('pdfDiffResultModule/RESET_DIFF_RESULT')
  const start = performance.now()
  const { room } = await mountInPage(() => h(DifferenceListPanel, { ...props, compareId: 1, lazyLoad: true }))
  await expect.poll(() => room.querySelector('.difference-item.active'), { timeout: 120_000 }).not.toBeNull()
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  room.hidden = true
  return performance.now() - start
}

test('the difference list, opened far down', { timeout: 300_000 }, async () => {
  vi.mocked(fetchDiffContexts).mockImplementation(async (_, ids) => {
    await new Promise((resolve) => setTimeout(resolve))
    return { status: 'ok', data: Object.fromEntries(ids.map((id) => [id, context()])) }
  })
  const [few, many] = [await openAtLast(500), await openAtLast(5000)]
  console.log(
    `500: ${few.toFixed(0)} ms, 5,000: ${many.toFixed(0)} ms; ten times as many cost ${(many / few).toFixed(1)} times as much`,
  )
})
