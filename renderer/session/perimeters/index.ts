import { customerTextPerimeter } from './customerTextPerimeter'
import { featurePerimeter } from './featurePerimeter'
import { platformPerimeter } from './platformPerimeter'
import { userPerimeter } from './userPerimeter'

export { type FeatureName, isFeatureOn } from './featurePerimeter'
export { customerTextPerimeter, featurePerimeter, platformPerimeter, userPerimeter }

/** By purpose. Each answer is worked out from the store when asked, so templates and computed values follow it. */
export const perimeters = {
  user: userPerimeter,
  feature: featurePerimeter,
  platform: platformPerimeter,
  customerText: customerTextPerimeter,
}
