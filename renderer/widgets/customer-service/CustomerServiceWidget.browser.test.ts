import { setBuildSettings } from '@tests/setBuildSettings'
import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { httpMethods } from '@/session/request/desktopRequest'
import CustomerServiceWidget from './CustomerServiceWidget.vue'

/** A server that never answers. */
const httpHandler = () => httpMethods(() => new Promise<never>(() => {}))

function mountWidget(props: {
  chatbotId?: string
  customBarSlotElement?: HTMLElement
  customBarSlotInsertAfter?: number
}) {
  const widget = mount(CustomerServiceWidget, {
    props: { currentProduct: 'Tavrelle_orbel', loginStatus: true, httpHandler, ...props },
    attachTo: document.body,
    global: { stubs: { transition: false } },
  })
  onTestFinished(() => widget.unmount())
  return widget
}

test("the host's element keeps its place in the count when the upgrade entry comes", async () => {
  const element = document.createElement('i')
  const widget = mountWidget({ customBarSlotElement: element, customBarSlotInsertAfter: 2 })
  const entryBefore = () => element.isConnected && element.parentElement?.previousElementSibling?.ariaLabel
  await expect.poll(entryBefore).toBe('反馈记录')
  await widget.setProps({ showClientUpgrade: true })
  await expect.poll(entryBefore).toBe('联系客服')
})

test("the chatbot's frame outlasts the manual mode and a closing; the host's text waits there, cleaned", async () => {
  setBuildSettings({ APP_CHATBOT_SERVER: 'http://127.0.0.1:1/' })
  const widget = mountWidget({ chatbotId: 'bot 1' })
  widget.vm.openConnect('<b onclick="alert(1)">问题</b>')
  const toManual = page.getByRole('button', { name: '转人工服务' })
  await expect.element(toManual).toBeVisible()
  // not by the mouse: beside a frame of another origin that still loads, a busy browser may lose its press
  toManual.element().dispatchEvent(new MouseEvent('click'))
  const frame = widget.element.parentElement.querySelector('iframe')
  expect(frame.src).toBe('http://127.0.0.1:1/chatbot/iframe/?id=bot%201')
  await expect.poll(() => document.getElementById('input')?.innerHTML).toBe('<b>问题</b>')

  await page.getByRole('button', { name: 'Close this dialog' }).click()
  widget.vm.openConnect()
  await expect.element(page.getByText('24h自助服务')).toBeVisible()
  expect(frame.isConnected).toBe(true)
})
