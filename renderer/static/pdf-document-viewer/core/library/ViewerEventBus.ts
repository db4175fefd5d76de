import { EventBus } from './EventBus'
import type { ViewerEvents } from './ViewerEvents'

/** The bus class of the viewer: the application, the drawing tools and every control bar have one each. */
export class ViewerEventBus<Events = ViewerEvents> extends EventBus<Events> {
  /** Forgets the listeners of one name or, without a name, all of them: the viewer's own too. */
  clear(eventName?: keyof Events | ''): void {
    if (eventName) this._listeners[eventName] = []
    else this._listeners = Object.create(null)
  }
}
