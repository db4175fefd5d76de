export { buildNERTooltip } from './buildNERTooltip'
export type { NEREntity } from './NEREntity'
export { NERExtension, type NEROptions } from './NERExtension'
