import type { GlobalAppOptions } from '../GlobalAppOptions'
import type { ViewerApplication } from '../ViewerApplication/ViewerApplication'
import { type CommandHandlers, createCommandHandlers } from './commandHandlers'
import { createFileHandlers, type FileHandlers } from './fileHandlers'
import { handleKeyDown } from './handleKeyDown'
import { createViewHandlers, type ViewHandlers } from './viewHandlers'
import { createWindowHandlers, type WindowHandlers } from './windowHandlers'

export interface HandlerSet extends CommandHandlers, FileHandlers, ViewHandlers, WindowHandlers {
  webViewerKeyDown(event: KeyboardEvent): void
}

/** The listeners of one viewer. They are its own function objects and need no `this`. */
export function createHandlerSet(app: ViewerApplication, options: GlobalAppOptions): HandlerSet {
  return {
    ...createCommandHandlers(app),
    ...createFileHandlers(app, options),
    ...createViewHandlers(app),
    ...createWindowHandlers(app),
    webViewerKeyDown: (event) => handleKeyDown(app, event),
  }
}
