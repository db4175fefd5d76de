import type { EventBus } from '../EventBus'
import type { L10n } from './L10n'

/** What the controls of one viewer share. */
export interface ChromeContext {
  eventBus: EventBus
  l10n: L10n
  /** Aborts when the viewer ends, and takes every listener of the controls with it. */
  signal: AbortSignal
}
