import { mountInPage } from '@tests/harness/mountInPage'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { h, reactive } from 'vue'
import { buildSimilarityProjectRequest } from './buildSimilarityProjectRequest'
import IgnoreList from './IgnoreList.vue'
import { type IgnoredText, initialProjectForm } from './ProjectForm'
import ProjectSettings from './ProjectSettings.vue'

const press = (name: string) => page.getByRole('button', { name }).first().click()

test('what is saved in the two dialogs goes into the request, and what is cancelled does not', async () => {
  const form = reactive(initialProjectForm({}))
  await mountInPage(() => h(ProjectSettings, { modelValue: form, isLocked: false }))
  for (const [whitelist, minimum, answer] of [
    [' 投标函 \n\n法定代表人', '20', '保存'],
    ['别的', '30', '取消'],
  ]) {
    await press('白名单设置')
    await page.getByRole('textbox').fill(whitelist)
    await press(answer)
    await press('查重阈值设置')
    await page.getByRole('spinbutton').fill(minimum)
    await press(answer)
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  }
  expect(buildSimilarityProjectRequest(form, true)).toMatchObject({
    templates: ['投标函', '法定代表人'],
    min_duplicate_chars: 20,
  })
})

test.each(['5', '101', '12.5'])('a minimum of %s is refused, not corrected', async (minimum) => {
  const form = reactive(initialProjectForm({}))
  await mountInPage(() => h(ProjectSettings, { modelValue: form, isLocked: false }))
  await press('查重阈值设置')
  const [field, refusal] = [page.getByRole('spinbutton'), page.getByText('请输入6-100的整数')]
  await field.fill(minimum)
  await press('保存')
  await expect.element(refusal).toBeVisible()
  await expect.element(field).toHaveValue(Number(minimum))
  await field.fill('100')
  await press('保存')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(form.minDuplicateChars).toBe(100)
})

test('the list of ignored texts takes no new entry while one is blank, and removes the one that is meant', async () => {
  const form = reactive(initialProjectForm({}))
  const onUpdate = (ignores: IgnoredText[]) => Object.assign(form, { ignores })
  await mountInPage(() => h(IgnoreList, { modelValue: form.ignores, disabled: false, 'onUpdate:modelValue': onUpdate }))
  await press('添加')
  await press('添加')
  await expect.element(page.getByText('请输入需要忽略的干扰内容')).toBeVisible()
  await page.getByRole('textbox').fill('甲')
  await press('添加')
  await page.getByRole('textbox').nth(1).fill('乙')
  await press('删除')
  expect(buildSimilarityProjectRequest(form, false).templates).toEqual(['乙'])
})
