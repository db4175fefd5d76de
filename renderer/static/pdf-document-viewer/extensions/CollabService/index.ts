export { type CollabOptions, default, default as CollabService, type SavedCollabState } from './CollabService'
export type { CollabPageRecord, SharedDocument } from './sharedDocument'
export type { ViewerUpdate } from './viewerUpdates'
