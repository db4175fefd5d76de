import type { SharedStatus } from '@/session/api/shares'

/** The name of a result page. */
export type ShareDiffMode = 'DiffResult' | 'HtmlDiffResult'

/** The result page that can show a shared comparison. */
export function getShareDiffMode(status: Partial<SharedStatus> = {}): ShareDiffMode {
  const { file1_render_mode, file2_render_mode, config } = status
  const modes = [file1_render_mode, file2_render_mode]
  const hasOnlyHtml = modes.includes('html') && !modes.includes('pdf')
  const asksForHtml = config?.compare_result_mode === 'html' || config?.is_html_compare
  return hasOnlyHtml || asksForHtml ? 'HtmlDiffResult' : 'DiffResult'
}
