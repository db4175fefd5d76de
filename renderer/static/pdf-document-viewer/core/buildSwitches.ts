import type { OptionValues } from './GlobalAppOptions'
import type { AnnotationTypeName } from './viewerUtils'

/** The PDF library's mode DISABLE, written out so that this module loads without the library. */
const ANNOTATION_MODE_DISABLE = 0

export const DRAWABLE_ANNOTATION_TYPES: readonly AnnotationTypeName[] = [
  'SelectText',
  'Table',
  'Text',
  'Ink',
  'Square',
  'Line',
  'Null',
  'TextDiff',
  'Polygon',
  'PolyLine',
]

/** By build switch: the options that it forces over the caller's. */
export const BUILD_FORCED_OPTIONS = {
  SDK_DISABLE_ANNOTATION: { disableDocAnnotation: true, showAnnotationMenu: false },
  SDK_DISABLE_TEXT_SELECTION: { annotationMode: ANNOTATION_MODE_DISABLE },
} satisfies Record<string, Partial<OptionValues>>

function isOn(name: keyof typeof BUILD_FORCED_OPTIONS): boolean {
  return globalThis.BUILD_SETTINGS?.[name] === 'true'
}

/** A viewer built with this switch lets the user select and copy text, but not annotate. */
export function isAnnotationDisabled(): boolean {
  return isOn('SDK_DISABLE_ANNOTATION')
}

/** The kinds that can be chosen for drawing in this build. */
export function getDrawableTypes(): readonly AnnotationTypeName[] {
  return isAnnotationDisabled() ? ['SelectText', 'Null'] : DRAWABLE_ANNOTATION_TYPES
}

/** The options that this build forces. */
export function getForcedOptions(): Partial<OptionValues> {
  return {
    ...(isAnnotationDisabled() && BUILD_FORCED_OPTIONS.SDK_DISABLE_ANNOTATION),
    ...(isOn('SDK_DISABLE_TEXT_SELECTION') && BUILD_FORCED_OPTIONS.SDK_DISABLE_TEXT_SELECTION),
  }
}
