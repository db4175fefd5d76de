import type { EngineValue } from '@engine/EngineAnnotationObjects'

export type EngineNumbers = EngineValue<EngineValue<number>[]>
export type EngineReference = EngineValue<{ ref_id: string }>

/** Entries that the viewer does not interpret: they return to the engine as it gave them. */
export const PASSED_THROUGH_KEYS = ['AP', 'CA', 'RC', 'HideInf', 'NM', 'P', 'HighDpi'] as const

/** One annotation as the engine reads and writes it. Geometry is in PDF space, y upward. */
export type AnnotationDictionary = {
  generationID?: number
  Type?: EngineValue<string>
  ID?: string | number
  Rect?: EngineNumbers
  Subtype?: EngineValue<string>
  F?: EngineValue<number>
  M?: EngineValue<string>
  CreationDate?: EngineValue<string>
  T?: EngineValue<string>
  Contents?: EngineValue<string>
  Popup?: EngineReference
  BS?: EngineValue<{ W?: EngineValue<number>; D?: EngineNumbers; S?: EngineValue<string> }>
  Parent?: EngineReference
  IRT?: EngineReference
  RT?: EngineValue<string>
  Name?: EngineValue<string>
  Subj?: EngineValue<string>
  C?: EngineNumbers
  QuadPoints?: EngineNumbers
  L?: EngineNumbers
  InkList?: EngineValue<EngineNumbers[]>
  LE?: EngineValue<EngineValue<string>[]>
  Vertices?: EngineNumbers
  /** A table's lines and merged cells. */
  QELGrid?: EngineValue<string>
  A?: EngineValue<{ S?: EngineValue<string>; URI?: EngineValue<string> }>
} & { [Key in (typeof PASSED_THROUGH_KEYS)[number] | 'LL' | 'LLE' | 'LLO']?: EngineValue }
