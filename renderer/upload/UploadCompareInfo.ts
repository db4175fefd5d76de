/** What an upload dialog is opened for. Empty for a plain new comparison. */
export interface UploadCompareInfo {
  /** The name that new comparisons get. */
  compareName?: string
  /** An existing comparison that awaits its documents, with its type. */
  compareId?: number
  compareType?: number
  is_compressed_folder?: boolean
}
