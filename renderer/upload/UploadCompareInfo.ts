/** What an upload dialog is opened for. Empty for a plain new comparison. */
export interface UploadCompareInfo {
  /** The name that new comparisons get. */
  compareName?: string
  /** An existing comparison that awaits its documents, with its type. */
  compareId?: number
  compareType?: number
  is_compressed_folder?: boolean
  /** Who has made the waiting comparison, where that is not the list itself. */
  customer?: string
}

/** The comparison was made beforehand for a workflow task, and takes documents or folders whatever the user's rights. */
export function isWorkflowUpload({ customer }: UploadCompareInfo): boolean {
  return customer === 'yardo_pem_task'
}
