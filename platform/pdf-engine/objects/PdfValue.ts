export const KIND = {
  boolean: 1,
  number: 2,
  string: 3,
  name: 4,
  array: 5,
  dictionary: 6,
  stream: 7,
  null: 8,
  reference: 9,
} as const

/** A PDF object as the engine's JSON carries it. Of a stream only the dictionary travels. */
export type PdfValue =
  | { _type: typeof KIND.boolean; data: boolean }
  | { _type: typeof KIND.number; data: number }
  | { _type: typeof KIND.string | typeof KIND.name; data: string }
  | { _type: typeof KIND.array; data: PdfValue[] }
  | { _type: typeof KIND.dictionary | typeof KIND.stream; data: PdfDictionary }
  | { _type: typeof KIND.null; data: null }
  | { _type: typeof KIND.reference; data: { ref_id: string } }

export type PdfDictionary = { [key: string]: PdfValue | undefined }

export const pdfNumber = (data: number): PdfValue => ({ _type: KIND.number, data })
export const pdfString = (data: string): PdfValue => ({ _type: KIND.string, data })
export const pdfName = (data: string): PdfValue => ({ _type: KIND.name, data })
export const pdfArray = (data: PdfValue[]): PdfValue => ({ _type: KIND.array, data })
export const pdfNumbers = (data: number[]): PdfValue => pdfArray(data.map(pdfNumber))
export const pdfDictionary = (data: PdfDictionary): PdfValue => ({ _type: KIND.dictionary, data })
export const pdfReference = (key: string): PdfValue => ({ _type: KIND.reference, data: { ref_id: key } })

export const objectKey = (objectNumber: number) => `obj${objectNumber}`
export const objectNumberOf = (key: string) => Number(key.slice('obj'.length))

// The readers take values from outside, where `data` may be missing.

export const numberOf = (value?: PdfValue) => (value?._type === KIND.number ? value.data : undefined)
export const textOf = (value?: PdfValue) =>
  value?._type === KIND.string || value?._type === KIND.name ? value.data : undefined
export const itemsOf = (value?: PdfValue) => (value?._type === KIND.array && value.data) || []
export const numbersOf = (value?: PdfValue) => itemsOf(value).map((item) => numberOf(item) ?? 0)
export const entriesOf = (value?: PdfValue) => (value?._type === KIND.dictionary && value.data) || {}
export const targetOf = (value?: PdfValue) => (value?._type === KIND.reference ? value.data?.ref_id : undefined)
