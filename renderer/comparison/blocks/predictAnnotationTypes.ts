import { AnnotationType } from '@viewer/core/viewerUtils'
import { t } from '@/base/i18n'
import type { AnnotationOperationEntry, AnnotationTypeEntry } from '../document-viewer/annotationTypes'
import { BLOCK_TYPE_GROUPS } from '../identification/blockTypes'

/** Ends the custom type of a block that is drawn for picking, not for inspection. */
export const PICK_SUFFIX = '-check'

const PICKABLE = ['paragraph', 'paragraph_1', 'paragraph_2', ...BLOCK_TYPE_GROUPS.Table]

export const BLOCK_TYPES = [...BLOCK_TYPE_GROUPS.Square, ...BLOCK_TYPE_GROUPS.Table]

export const kindOf = (type: string) => (BLOCK_TYPE_GROUPS.Table.includes(type) ? 'Table' : 'Square')

/** Two custom types for each type of block: a plain one, and one with the button that picks it. */
export function predictAnnotationTypes(pick: (annotationId: string) => void): AnnotationTypeEntry[] {
  const pickButton: AnnotationOperationEntry = {
    title: '',
    iconClassList: ['predict-annotation-check'],
    floatType: 'right-top',
    handler: ({ annotation }) => pick(annotation.id),
    render() {
      const button = document.createElement('li')
      button.append(document.createElement('i'), t('局部比对'))
      return button
    },
  }
  return BLOCK_TYPES.flatMap((name) => {
    const type = AnnotationType[kindOf(name)]
    return [
      { type, customType: name, classNames: ['predict-annotation'], operation: [], isAlwaysShowControlBar: false },
      {
        type,
        customType: name + PICK_SUFFIX,
        classNames: ['predict-annotation', name],
        operation: PICKABLE.includes(name) ? [pickButton] : [],
        isAlwaysShowControlBar: true,
      },
    ]
  })
}
