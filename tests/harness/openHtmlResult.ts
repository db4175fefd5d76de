import type { HtmlComparison } from '../fixtures/htmlComparisons'
import { type BrowserOptions, openBrowser, startWebService } from './openBrowser'

/** The result page on two documents that come as HTML. They are another server's than the local one, so its answers are played. */
export async function openHtmlResult({ left, right, differences }: HtmlComparison, options: BrowserOptions = {}) {
  const browser = await openBrowser(await startWebService(), { signedIn: true, ...options })
  const record = {
    id: 1,
    status: 3,
    config: {},
    file1_id: 1,
    file2_id: 2,
    file1_name: '初稿',
    file2_name: '修订稿',
    file1_render_mode: 'html',
    file2_render_mode: 'html',
  }
  await browser.page.route(/\/compares?\/1\b|\/pdf\/\d\/comment/, (route) => {
    const { pathname } = new URL(route.request().url())
    if (pathname.endsWith('/download_html')) {
      return route.fulfill({ contentType: 'text/html', body: pathname.includes('/files/1/') ? left : right })
    }
    if (pathname.endsWith('/data')) return route.fulfill({ json: { data: differences } })
    return route.fulfill({ json: { data: pathname.endsWith('/compares/1') ? record : [] } })
  })
  await browser.page.goto('#/diffResult/1')
  return browser
}
