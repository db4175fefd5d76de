import type { CustomAnnotConfig } from '@viewer/annotations/customTypes/CustomAnnotConfig'
import type { AnnotationDataset } from '@viewer/core/annotationRecords'
import type { AnnotationType } from '@viewer/core/viewerUtils'
import type { ViewerAppOptions } from '../options/ViewerAppOptions'
import type { StyleRecord } from './buildStyleSheet'
import type { DocumentId } from './DataStore'

/** A kind of mark. Unless told otherwise it shows only under the pointer or with the focus, and cannot be resized. */
export interface ContainerCustomType extends Omit<CustomAnnotConfig, 'dataset' | 'events'> {
  /** The built-in kind that it is a variant of. */
  type: AnnotationType
  style?: StyleRecord
  dataset?: AnnotationDataset
}

export interface DocumentEntry {
  id: DocumentId
  url: string
  isMain?: boolean
  /** Laid over the container's. */
  options?: ViewerAppOptions
  registWidgets?: ContainerCustomType[]
}
