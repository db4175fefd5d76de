import 'vue-router'
import type { FeatureName } from '@/session/perimeters'

declare module 'vue-router' {
  interface RouteMeta {
    /** The switch that must be on for this route. */
    feature?: FeatureName
    hideHeader?: boolean
    /** The path of the menu entry to light, when it is not the route's own. */
    menuActiveIndex?: string
  }
}
