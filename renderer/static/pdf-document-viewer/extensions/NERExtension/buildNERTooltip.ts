import type { NEREntity } from './NEREntity'
import './tooltip.css'

/** A description stands below its entity and to the left, a mere name above it. */
export function buildNERTooltip(id: string, { desc, fullName }: NEREntity): HTMLElement {
  const tooltip = Object.assign(document.createElement('div'), { id, role: 'tooltip' })
  tooltip.classList.add('ner-tooltip', desc ? 'left' : 'top')
  const content = document.createElement('div')
  content.className = 'ner-content'
  content.textContent = desc || fullName
  tooltip.append(content)
  return tooltip
}
