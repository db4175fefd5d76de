import { AnnotationType } from '@viewer/core/viewerUtils'
import { type CustomAnnotClass, isBuiltinType } from './CustomAnnotConfig'

/** Throws unless the type is absent or registered; with `parentKind`, registered under the kind of that name. */
export function validateCustomType(
  type: string | undefined,
  registered: ReadonlyMap<string, CustomAnnotClass>,
  parentKind?: string,
): void {
  if (!type) return
  if (isBuiltinType(type)) throw new Error(`Unexpected custom type "${type}", please use registered custom type`)
  const customClass = registered.get(type)
  if (!customClass) throw new Error(`the custom type "${type}" is not registered, please check`)
  if (parentKind && AnnotationType[customClass.ParentType] !== parentKind) {
    throw new Error(`The current custom type '${type}' does not match the parent type '${parentKind}'`)
  }
}
