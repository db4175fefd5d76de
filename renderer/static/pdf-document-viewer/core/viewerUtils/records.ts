/**
 * Strips empty fields from records and brings a dataset, given as pairs or as key and value
 * objects, into the form of pairs.
 */
export type DatasetPair<Value = string> = [key: string, value: Value]
export type DatasetRecord<Value = string> = { key: string; value: Value }
export type Dataset<Value = string> = DatasetPair<Value>[] | DatasetRecord<Value>[]

/** Deletes, in place, the fields that hold null or undefined. */
export function removeEmptyFields(record: object): void {
  // `Object.entries` takes a snapshot, so deleting inside the loop skips nothing. Values such as
  // 0, false and an empty string stay.
  for (const [key, value] of Object.entries(record)) {
    if (value === null || value === undefined) Reflect.deleteProperty(record, key)
  }
}

export function toDatasetEntries<Value>(dataset: Dataset<Value>): DatasetPair<Value>[]
export function toDatasetEntries<Value>(dataset?: Dataset<Value>): DatasetPair<Value>[] | undefined
export function toDatasetEntries<Value>(dataset?: Dataset<Value>): DatasetPair<Value>[] | undefined {
  // Pairs come back as the same array, not a copy.
  if (!dataset || holdsPairs(dataset)) return dataset
  return dataset.map(({ key, value }) => [key, value])
}

function holdsPairs<Value>(dataset: Dataset<Value>): dataset is DatasetPair<Value>[] {
  // Only the first entry is looked at, so a dataset must not mix the two forms.
  return dataset.length === 0 || Array.isArray(dataset[0])
}
