export enum TextChangeType {
  /** Unchanged text. */
  DEFAULT = 'default',
  ADD = 'add',
  REMOVE = 'remove',
  /** The removed or the added half of a replacement. */
  REPLACE = 'replace',
  /** One of two texts that have changed places. */
  SWAP = 'swap',
}

/** Offsets in code points, the end not included. An empty range is the place before its start. */
export type TextRange = [start: number, end: number]

/** One stretch of a paragraph, as it stands on the page and in the edited text. */
export interface TextChange {
  id: string
  value: string
  /** In code points. */
  count: number
  added: boolean
  removed: boolean
  changed: boolean
  changeType: TextChangeType
  /** The records that form one mark with this one. */
  relatedIds: string[]
  /** In the page's text. */
  anchorIndexes: TextRange
  /** In the edited text. */
  indexes: TextRange
}

/** A key that all records of one mark have in common. */
export function getRelationKey({ id, relatedIds }: TextChange): string {
  return [id, ...relatedIds].sort().join('-')
}

export function byAnchor(a: TextChange, b: TextChange): number {
  return a.anchorIndexes[0] - b.anchorIndexes[0]
}
