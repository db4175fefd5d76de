/*
 * Types a one-day range into the picker in a browser and checks the pair of milliseconds it emits.
 */
import 'element-plus/dist/index.css'
import { mount } from '@vue/test-utils'
import dayjs from 'dayjs'
import { expect, onTestFinished, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import DayRangePicker from './DayRangePicker.vue'

test('typed dates, too, reach to the last second of the last day', async () => {
  const picker = mount(DayRangePicker, { attachTo: document.body, props: { modelValue: [] } })
  onTestFinished(() => picker.unmount())
  for (const field of ['开始日期', '结束日期']) await page.getByPlaceholder(field).fill('2024-02-29')
  await userEvent.keyboard('{Enter}')
  // Parsed without a zone, so both instants are local time, like the day the user typed.
  const [first, last] = ['2024-02-29T00:00:00', '2024-02-29T23:59:59'].map((time) => dayjs(time).valueOf())
  // Polled, since the event need not have been emitted when the key press returns.
  await expect.poll(() => picker.emitted('update:modelValue')?.at(-1)).toEqual([[first, last]])
})
