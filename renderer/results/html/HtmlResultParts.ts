import type { Ref } from 'vue'
import type DiffControlBar from '@/comparison/control-bar/DiffControlBar.vue'
import type HtmlDocumentViewer from '@/comparison/html-viewer/HtmlDocumentViewer.vue'
import type { Side } from '@/session/protocol/DiffRecord'

type Part<Instance> = Readonly<Ref<Instance | null>>

/** The elements and components of the HTML result page that its concerns steer. */
export interface HtmlResultParts {
  root: Part<HTMLElement>
  panes: Record<Side, Part<InstanceType<typeof HtmlDocumentViewer>>>
  strip: Part<InstanceType<typeof DiffControlBar>>
}
