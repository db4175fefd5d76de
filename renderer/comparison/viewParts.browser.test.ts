import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { provideViewParts, useViewPart } from './viewParts'

test('a view has a part as long as anything in it says so', async () => {
  const isTall = ref(false)
  const Toolbar = defineComponent(() => {
    useViewPart('tall-toolbar', () => isTall.value)
    return () => null
  })
  const Footer = defineComponent(() => {
    useViewPart('footer')
    return () => null
  })
  const View = defineComponent(
    (props: { footers: number }) => {
      const parts = provideViewParts()
      return () => [JSON.stringify(parts), h(Toolbar), ...Array.from({ length: props.footers }, () => h(Footer))]
    },
    { props: ['footers'] },
  )
  const view = mount(View, { props: { footers: 2 } })
  onTestFinished(() => view.unmount())
  const parts = () => JSON.parse(view.text())

  isTall.value = true
  await expect.poll(parts).toEqual({ footer: 2, 'tall-toolbar': 1, 'side-panel': 0 })
  await view.setProps({ footers: 1 })
  isTall.value = false
  await expect.poll(parts).toEqual({ footer: 1, 'tall-toolbar': 0, 'side-panel': 0 })
})
