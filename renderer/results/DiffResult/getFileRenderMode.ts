import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { RenderMode } from '@/store/formatDiff'

interface RenderedFile {
  /** As the comparison's record gives it. Older records have none. */
  renderMode?: string
  zoltra: boolean
  shared: boolean
  name?: string
  pageInfo?: unknown
  config: CompareConfig
}

/** How one side is shown. Nothing means that nobody says, which comes to PDF. */
export function getFileRenderMode(file: RenderedFile): RenderMode | undefined {
  const { renderMode, zoltra, shared, name = '', pageInfo, config } = file
  if (renderMode === 'pdf' || renderMode === 'html') return renderMode
  if (zoltra) return undefined

  const isWorkbook = /\.xlsx?$/i.test(name)
  const hasNoPages = shared && !renderMode && !Array.isArray(pageInfo)
  if (isWorkbook && (hasNoPages || config.compare_result_mode === 'hybrid')) return 'html'
  return config.compare_result_mode === 'html' || config.is_html_compare ? 'html' : undefined
}
