/** The zoom factors at which the library's page viewer stops stepping. */
export const MIN_SCALE = 0.1
export const MAX_SCALE = 25

export const DEFAULT_SCALE_VALUE = 'auto'
