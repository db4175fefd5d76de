import { setBuildSettings } from '@tests/setBuildSettings'
import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { httpMethods } from '@/session/request/desktopRequest'
import type { RequestOptions } from '@/session/request/types'
import type { WidgetNotice } from '../notices'
import CustomerServiceWidget from './CustomerServiceWidget.vue'
import { ROLE, WORK_ORDER_STATUS } from './codes'

const ORDER = { id: 7, created_at: 0, status: WORK_ORDER_STATUS.PENDING, content: '一号', user: { role: ROLE.NORMAL } }
const ANSWERS: Record<string, unknown> = {
  'GET /user/work-orders': { items: [ORDER], total: 1 },
  'GET /work-orders/7': ORDER,
  'PUT /work-orders/7/read': null,
  'GET /user/work-orders/unread-count': { count: 0 },
}

/** What the widget has sent to be stored, for the test to answer. */
const posts: { data: unknown; resolve(answer: unknown): void; reject(failure: object): void }[] = []

/** A server that never answers any other call. */
const httpHandler = () =>
  httpMethods(
    <Body>({ method, url, data }: RequestOptions) =>
      new Promise<Body>((resolve, reject) => {
        const call = `${method} ${url}`
        if (call in ANSWERS) resolve(ANSWERS[call] as Body)
        else if (method === 'POST') posts.push({ data, resolve: (answer) => resolve(answer as Body), reject })
      }),
  )

const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
const editor = page.getByRole('textbox', { name: '反馈内容' })

function mountWidget(
  props: { chatbotId?: string; customBarSlotElement?: HTMLElement; customBarSlotInsertAfter?: number } = {},
) {
  posts.length = 0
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

test('a feedback that fails after its window was closed stands there again, and in no reply', async () => {
  const widget = mountWidget()
  widget.vm.openConnect('问题')
  await press('提交')
  await expect.poll(() => posts).toHaveLength(1)
  expect(document.querySelector('.feedback-form')?.textContent).not.toContain('已提交')
  await press('Close this dialog')
  posts[0].reject({ message: '网络错误' })

  await press('反馈记录')
  await press('7')
  await expect.element(editor).toHaveTextContent('')
  await press('关闭窗口')
  await press('联系客服')
  await expect.element(editor).toHaveTextContent('问题')
  const [[notice]] = widget.emitted<[WidgetNotice]>('notify') ?? []
  expect(notice.until?.aborted).toBe(false)
  await press('提交')
  expect(notice.until?.aborted).toBe(true)
})

test('a reply is sent once, and what is typed meanwhile stays', async () => {
  mountWidget()
  await press('反馈记录')
  await press('7')
  await editor.fill('回复')
  await userEvent.keyboard('{Control>}{Enter}{Enter}{/Control}')
  await editor.fill('还有')
  await userEvent.keyboard('{Control>}{Enter}{/Control}')
  expect(posts.map(({ data }) => data)).toEqual([{ content: '回复', work_order_id: 7 }])
  posts[0].resolve({ content: '回复', user: ORDER.user })
  await expect.element(page.getByText('回复', { exact: true })).toBeVisible()
  await expect.element(editor).toHaveTextContent('还有')

  await press('发送')
  posts[1].resolve({ content: '还有', user: ORDER.user })
  await expect.element(editor).toHaveTextContent('')
})

test('a reply stays readable when staff ends the order under it, until the user leaves the order', async () => {
  mountWidget()
  await press('反馈记录')
  await press('7')
  await editor.fill('是第三版')
  ANSWERS['GET /work-orders/7'] = { ...ORDER, status: WORK_ORDER_STATUS.PROCESSED }
  onTestFinished(() => {
    ANSWERS['GET /work-orders/7'] = ORDER
  })
  const notice = page.getByText('工单已结束，以下内容无法再发送')
  await expect.element(notice).toBeVisible()
  await expect.element(page.getByText('是第三版')).toBeVisible()
  await expect.element(editor).not.toBeInTheDocument()

  await press('返回“反馈记录”')
  await press('7')
  await expect.element(page.getByText('一号')).toBeVisible()
  await expect.element(notice).not.toBeInTheDocument()
})
