/** A viewer built with this switch lets the user select and copy text, but not annotate. */
export function isAnnotationDisabled(): boolean {
  return globalThis.BUILD_SETTINGS?.SDK_DISABLE_ANNOTATION === 'true'
}
