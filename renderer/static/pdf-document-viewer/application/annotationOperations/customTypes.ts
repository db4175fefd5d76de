import { DEFAULT_TOOLBAR_OPERATIONS } from '@viewer/annotations/controlBar/defaultOperations'
import { mergeOperations } from '@viewer/annotations/controlBar/mergeOperations'
import type { CtrlBarType, OperationOption, ToolbarOperations } from '@viewer/annotations/controlBar/OperationOption'
import type { CustomAnnotConfig } from '@viewer/annotations/customTypes/CustomAnnotConfig'
import { ELEMENT_KINDS } from '@viewer/annotations/factories/elementKinds'
import { getDrawableTypes } from '@viewer/core/buildSwitches'
import { AnnotationType, isAnnotationTypeName } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '../PdfViewerApp'

/** A kind, as its number or its name, or the name of a custom type. */
export type TypeReference = AnnotationType | string

export interface ToolbarQuery {
  subtype: string
  customType?: string
  editable?: boolean
}

/** The name of a type; nothing for a number that is no kind. */
export function toTypeName(type: TypeReference): string | undefined {
  return typeof type === 'number' ? AnnotationType[type] : type
}

export function registerAnnotation(
  app: PdfViewerApp,
  parent: AnnotationType,
  config: CustomAnnotConfig,
  replaceNativeWhenDrawing: boolean,
): void {
  const customClass = ELEMENT_KINDS[parent]?.createCustomClass?.(config)
  if (!customClass) {
    console.error(`不被支持的"${parent}"类型`)
    return
  }
  if (replaceNativeWhenDrawing) app.nativeTypeReplacements.set(AnnotationType[parent], config.customType)
  app.customAnnotClassMap.set(config.customType, customClass)
  app.customAnnotConfigMap.set(config.customType, { ...config })
}

/** A custom type need not be registered yet. Control bars that exist already keep their buttons. */
export function registerAnnotationOperation(
  app: PdfViewerApp,
  type: TypeReference,
  position: CtrlBarType,
  option: OperationOption,
): void {
  const name = toTypeName(type)
  if (!name || name === 'Null' || name === 'Popup') throw new Error(`"${type}" is invalid as an Annotation type`)
  const registered = app.customOperations[name]
  app.customOperations[name] = { ...registered, [position]: [...(registered?.[position] ?? []), option] }
}

export function getToolbarOperations(
  app: PdfViewerApp,
  { subtype, customType, editable }: ToolbarQuery,
): ToolbarOperations {
  const type = customType || subtype
  const builtIn = type === subtype ? DEFAULT_TOOLBAR_OPERATIONS[subtype] : {}
  return builtIn ? mergeOperations(builtIn, app.customOperations[type], editable) : {}
}

export function changeAnnotationType(app: PdfViewerApp, type: TypeReference): void {
  const name = toTypeName(type)
  const drawable = getDrawableTypes()
  if (isAnnotationTypeName(name)) {
    if (!drawable.includes(name)) {
      throw new Error(`Only the following types are allowed: ${drawable.join(', ')}，but "${name}" is passed in`)
    }
  } else if (!name || !app.customAnnotClassMap.has(name)) {
    throw new Error(`Type "${type}" is not registered, please check`)
  }
  applyAnnotationType(app, name)
}

/** Chooses what the mouse draws; without a type it selects text. */
export function applyAnnotationType(app: PdfViewerApp, chosen?: string): void {
  const type = chosen ? (app.nativeTypeReplacements.get(chosen) ?? chosen) : 'SelectText'
  const customClass = app.customAnnotClassMap.get(type)
  app.UIManager.setCurrentAnnotType(type, customClass ? AnnotationType[customClass.ParentType] : type)
}
