import type { AnnotationElement } from '../AnnotationElement'
import type { ElementParameters } from '../ElementParameters'
import { ELEMENT_KINDS } from './elementKinds'

export const AnnotationElementFactory = {
  /** The element of the record's kind or custom type; null for a kind that has none. */
  create(parameters: ElementParameters): AnnotationElement | null {
    const { annotationType, customType } = parameters.data
    const kind = ELEMENT_KINDS[annotationType]
    if (!kind) return null
    const CustomElement = kind.createCustomClass && parameters.CustomAnnotClass.get(customType ?? '')
    try {
      return new (CustomElement ?? kind.Element)(parameters)
    } catch (error) {
      console.error(error)
      throw error
    }
  },
}
