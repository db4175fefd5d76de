import 'element-plus/dist/index.css'
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { loadSvg } from './loadSvg'
import SvgFontIcon from './SvgFontIcon.vue'

enableAutoUnmount(afterEach)

test('the sprite is installed once, takes no room, and a name draws its symbol', () => {
  loadSvg()
  loadSvg()
  const sprites = document.querySelectorAll('#__svg__icons__dom__')
  expect(sprites).toHaveLength(1)
  expect(sprites[0].querySelectorAll('symbol')).toHaveLength(40)
  expect(sprites[0].getBoundingClientRect()).toMatchObject({ width: 0, height: 0 })

  const drawnWidth = (name: string) =>
    mount(SvgFontIcon, { props: { name, size: '24px' }, attachTo: document.body })
      .get('use')
      .element.getBoundingClientRect().width
  expect(drawnWidth('icon-insert')).toBeCloseTo(24, 0)
  expect(drawnWidth('insert')).toBe(0)
})

test.each([
  { props: {}, clicks: 1, bubbled: 1 },
  { props: { stopPropagation: true }, clicks: 1, bubbled: 0 },
  { props: { disabled: true }, clicks: 0, bubbled: 1 },
])('a click with $props', async ({ props, clicks, bubbled }) => {
  const [onClick, outside] = [vi.fn(), vi.fn()]
  document.addEventListener('click', outside)
  onTestFinished(() => document.removeEventListener('click', outside))
  await mount(SvgFontIcon, { props: { name: 'icon-tip', onClick, ...props }, attachTo: document.body }).trigger('click')
  expect([onClick.mock.calls.length, outside.mock.calls.length]).toEqual([clicks, bubbled])
})

test('the title shows only while the pointer is over the icon', async () => {
  const icon = mount(SvgFontIcon, { props: { name: 'icon-tip', title: '说明' }, attachTo: document.body })
  await userEvent.hover(icon.element)
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('说明')
  await userEvent.unhover(icon.element)
  await expect.element(page.getByRole('tooltip')).not.toBeInTheDocument()
})
