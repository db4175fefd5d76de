import type { Page } from 'playwright-core'
import type { TestService } from './startTestService'

/** Leaves the service's QR codes unscanned until the returned function is called. */
export function holdScan(service: TestService): () => void {
  return service.faults.add({ call: /check-login/, refuse: '等待扫码' })
}

export async function signInByForm(page: Page, name = 'local', password = name): Promise<void> {
  await page.getByLabel('账号').fill(name)
  await page.getByLabel('密码').fill(password)
  await page.keyboard.press('Enter')
}

/** The header's button with the user's name: there once the user is signed in. */
export function userButton(page: Page) {
  return page.getByRole('banner').getByRole('button', { name: '本机用户' })
}

export async function signOutByMenu(page: Page): Promise<void> {
  await userButton(page).click()
  await page.getByRole('menuitem', { name: '退出' }).click()
}

/** The page's route with its query, as it stands in the address. */
export function routeOf(page: Page): string {
  return new URL(page.url()).hash.slice(1)
}
