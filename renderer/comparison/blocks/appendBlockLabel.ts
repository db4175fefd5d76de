import { ElMessageBox } from 'element-plus'
import { h } from 'vue'
import { t } from '@/base/i18n'
import type { PredictionBlock } from '@/session/api/compareResults'
import type { CompareId } from '@/session/protocol/DiffRecord'
import { BLOCK_TYPE_LABELS } from '../identification/blockTypes'

/** In CSS pixels. */
const LABEL_HEIGHT = 18

/** The comparison whose blocks are drawn. */
export interface BlockOrigin {
  compareId: CompareId
  fileId: number
  /** Where two results are shown together: 1 or 2. */
  row?: number
  isRS?: boolean
}

/** Names a drawn block's type at its right. A click on the name shows all that the server says of the block. */
export function appendBlockLabel(element: HTMLElement, block: PredictionBlock, { compareId, row, isRS }: BlockOrigin) {
  if (element.querySelector('.annotation-label')) return
  const type = block.type.toLowerCase()
  const label = element.appendChild(document.createElement('span'))
  label.className = 'annotation-label'
  label.textContent = `${t(BLOCK_TYPE_LABELS[type] ?? type)}${block.continued ? ' (continued)' : ''}${isRS ? ' / rs' : ''}`
  label.title = `Index ${block.index}${row ? ` / cmp ${compareId}` : ''}`
  label.style.top = `${LABEL_HEIGHT * ((row ?? 1) - 1)}px`
  label.dataset.disableDrawing = 'true'
  label.addEventListener('click', () => showBlockData(block))
}

function showBlockData(block: PredictionBlock) {
  const options = { customClass: 'predict-element-data-dialog', confirmButtonText: t('确定') }
  // Closing the box rejects.
  ElMessageBox.alert(h('pre', JSON.stringify(block, null, 2)), t('预测数据'), options).catch(() => {})
}
