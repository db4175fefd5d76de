export interface EngineConfig {
  /** On a page without element blocks, group the text by the blocks that the engine finds itself. */
  selectTextUseRoughElement: boolean
}

export const DEFAULT_ENGINE_CONFIG: Readonly<EngineConfig> = { selectTextUseRoughElement: true }
