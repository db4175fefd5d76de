export { type OriginalPageInfo, SelectTextService } from '@viewer/core/SelectTextService'
