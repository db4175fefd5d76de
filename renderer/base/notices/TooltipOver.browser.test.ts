import 'element-plus/dist/index.css'
import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import TooltipOver from './TooltipOver.vue'

type Props = InstanceType<typeof TooltipOver>['$props']

const LONG = 'word '.repeat(30).trim()

async function show(props: Props, slots = {}) {
  const room = document.body.appendChild(document.createElement('div'))
  room.style.cssText = 'width: 200px; margin: 500px 300px 0; font: 16px/20px monospace'
  const wrapper = mount(TooltipOver, { props, slots, attachTo: room })
  onTestFinished(async () => {
    await userEvent.unhover(wrapper.element)
    wrapper.unmount()
    room.remove()
  })
  await expect.poll(() => wrapper.emitted('is-ellipsis')).toHaveLength(1)
  await userEvent.hover(wrapper.element)
  return wrapper
}

test.each([
  { name: 'fits', props: { content: 'short' }, cut: false },
  { name: 'fits, always shown', props: { content: 'short', alwaysShowTooltip: true }, cut: false, tip: 'short' },
  { name: 'wider than the parent', props: { content: LONG, suffix: '.pdf' }, cut: true, tip: LONG },
  { name: 'wider than its width', props: { content: 'short', width: 20 }, cut: true, tip: 'short' },
  { name: 'narrowed by a slot', props: { content: 'short' }, before: 190, cut: true, tip: 'short' },
  { name: 'two of two lines', props: { content: 'word '.repeat(6), maxLines: 2 }, cut: false },
  { name: 'more than two lines', props: { content: LONG, maxLines: 2 }, cut: true, tip: LONG },
])('$name', async ({ props, before, cut, tip }) => {
  const wrapper = await show(props, before ? { before: h('i', { style: `flex: 0 0 ${before}px` }) } : {})
  expect(wrapper.emitted('is-ellipsis')).toEqual([[cut]])
  await expect.poll(() => page.getByRole('tooltip').query()?.textContent).toBe(tip)
})

test.each([
  { content: 'a', shown: 'a.pdf' },
  { content: LONG, shown: `${LONG}.pdf.pdf` },
])('a suffix that belongs to the text stands outside it only when the text is cut', async ({ content, shown }) => {
  const wrapper = await show({ content, suffix: '.pdf', showSuffixEllipsis: true })
  expect(wrapper.element.textContent).toBe(shown)
})

test('a tall tooltip keeps its line breaks, scrolls, and closes when the pointer leaves', async () => {
  const wrapper = await show({ content: 'a', alwaysShowTooltip: true, tooltipContent: 'line\n'.repeat(50) })
  await expect.poll(() => document.querySelector('.whole-text')?.clientHeight).toBe(400)
  await userEvent.hover(document.body, { position: { x: 1, y: 1 } })
  await expect.element(page.getByRole('tooltip')).not.toBeInTheDocument()
  await userEvent.hover(wrapper.element)
  await expect.element(page.getByRole('tooltip')).toBeVisible()
})
