import { connectTestSession } from '@tests/session/connectTestSession'
import { setBuildSettings } from '@tests/setBuildSettings'
import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { nextTick, reactive } from 'vue'
import type { ManagedUser } from '@/session/protocol/ManagedUser'
import ApiAccessSection from './ApiAccessSection.vue'
import { ONE_DAY_SECONDS } from './apiAccess'
import { toUserForm } from './userForm'

test.each([0.5, 30, 365])('a stored lifetime of %d days stays until it is changed', async (days) => {
  setBuildSettings({ APP_DIST: 'ORBEL' })
  connectTestSession()
  const config = { api_token_enabled: true, api_token_expire_seconds: days * ONE_DAY_SECONDS }
  const stored: ManagedUser = { id: 7, origin_id: 'li', role: 1, status: 1, config }
  const form = reactive(toUserForm(stored))
  const section = mount(ApiAccessSection, {
    props: { modelValue: form.config, stored, status: form.status },
    attachTo: document.body,
  })
  onTestFinished(() => section.unmount())
  await nextTick()
  expect(form.config.api_token_expire_seconds).toBe(days)

  await userEvent.fill(section.get('[role=spinbutton]').element, '200')
  expect(form.config.api_token_expire_seconds).toBe(100)
})
