import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { DiffId } from '@/session/protocol/DiffRecord'

/** What a reader sees of the current difference. */
function readShown(page: Page) {
  return page.evaluate(() => {
    const icon = document.querySelector<HTMLElement>('.diff-control-item.active')
    if (!icon) return undefined
    const iconBox = icon.getBoundingClientRect()
    const sides = ['left', 'right'].map((side) => {
      const pane = `[data-html-side="${side}"]`
      const marks = [...document.querySelectorAll(`${pane} .diff-active`)]
      const anchor = document.querySelector(`${pane} [data-diff-line-anchor~="${icon.dataset.id}"]`)
      const box = anchor?.getBoundingClientRect() ?? new DOMRect()
      const line = document.querySelector<SVGPolylineElement>(`polyline[data-side="${side}"]`)
      const heights = [...(line?.points ?? [])].map(({ y }) => y)
      const reaches = (height: number) => heights.some((y) => Math.abs(y - height) < 1)
      const middleOf = ({ top, height }: DOMRect) => top + height / 2
      return {
        text: marks.map(({ textContent }) => textContent).join(''),
        inSight: anchor?.checkVisibility({ visibilityProperty: true }) && box.top >= 40 && box.bottom <= innerHeight,
        joined: reaches(anchor?.closest('td, th') ? box.top : middleOf(box)) && reaches(middleOf(iconBox)),
        // an icon gives way to the one before it
        besideIcon: Math.abs(box.top - iconBox.top) < 30,
      }
    })
    return { id: Number(icon.dataset.id), sides }
  })
}

interface Shown {
  id: DiffId
  marked: readonly [left: string, right: string]
}

/** Waits until a difference of two HTML documents is marked on its texts, in sight, and joined to its icon. */
export async function expectHtmlDiffShown(page: Page, { id, marked }: Shown, besideIcon: unknown = true) {
  const sides = marked.map((text) => ({ text, inSight: true, joined: true, besideIcon }))
  await expect.poll(() => readShown(page)).toEqual({ id, sides })
}
