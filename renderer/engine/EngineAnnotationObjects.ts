/** A PDF value with its kind: 2 number, 3 string, 4 name, 5 array, 6 dictionary, 9 reference. */
export interface EngineValue<Data = unknown> {
  _type: number
  data?: Data
}

export interface EnginePageRecord {
  Type: 'Page'
  /** Page index, from 0. */
  page: number
  /** The record's own key: "page_" and the page index. */
  pageId: string
  /** Keys of the page's annotations, tables apart. */
  Annots: string[]
  /** Keys of the page's table annotations. */
  qel_annots: string[]
}

/** PDF keys with their tagged values, and the plain `ID` and `generationID`. Here y grows upward. */
type EngineAnnotationDictionary = Record<string, EngineValue | string | number | undefined>

/** Annotations as the engine reads and writes them: page records, and dictionaries under their ids. */
export interface EngineAnnotationObjects {
  objects: Record<string, EnginePageRecord | EngineAnnotationDictionary>
}
