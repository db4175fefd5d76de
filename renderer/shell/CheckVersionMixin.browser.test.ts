import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import { CheckVersionMixin } from './CheckVersionMixin'

const noticeText = () => document.querySelector('.check-version-message')?.textContent

test('a newer deployment is offered; a hidden page asks nothing, and asks at once when it is back', async () => {
  document.body.insertAdjacentHTML('beforeend', '<div id="version-info" data-git-commit="mine"></div>')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const answers: ((body: object) => void)[] = []
  const answer = (body: object) => answers.at(-1)?.(body)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(window, 'fetch').mockImplementation(async () =>
    Object.assign(new Response(), { json: () => new Promise((resolve) => answers.push(resolve)) }),
  )
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(false)
  function setHidden(isHidden: boolean) {
    hidden.mockReturnValue(isHidden)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  const page = mount({ setup: CheckVersionMixin, render: () => null })
  onTestFinished(() => {
    page.unmount()
    vi.useRealTimers()
  })

  for (const body of [{ gitCommit: 'mine' }, { error: 'gateway' }]) {
    await vi.advanceTimersByTimeAsync(0)
    answer(body)
    await vi.advanceTimersByTimeAsync(59_999)
    expect(noticeText()).toBeUndefined()
    await vi.advanceTimersByTimeAsync(1)
  }
  expect(answers).toHaveLength(3)

  // hidden while a check is under way
  setHidden(true)
  answer({ gitCommit: 'newer' })
  await vi.advanceTimersByTimeAsync(600_000)
  expect([answers.length, noticeText()]).toEqual([3, undefined])

  setHidden(false)
  await vi.advanceTimersByTimeAsync(0)
  answer({ gitCommit: 'newer' })
  await vi.advanceTimersByTimeAsync(0)
  expect(noticeText()).toBe('检测到新版本，点击更新')
})
