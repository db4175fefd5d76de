import type { AnnotationData, DatasetEntry } from '@viewer/core/annotationRecords'
import { type AnnotationType, toDatasetEntries } from '@viewer/core/viewerUtils'
import type { AnnotationElement } from '../AnnotationElement'
import type { AnnotationWidget, WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { ElementParameters } from '../ElementParameters'
import {
  type CustomAnnotClass,
  type CustomAnnotConfig,
  DEFAULT_ELEMENT_EVENTS,
  isBuiltinType,
} from './CustomAnnotConfig'

/** The element of a kind, which unlike the base can make its widget. */
interface KindElement extends AnnotationElement {
  createWidget(parameters: WidgetParameters, config: WidgetConfig): AnnotationWidget | null
}

/**
 * Makes the element class of a custom type. `fixed` holds what the parent kind decides whatever the configuration
 * says; an `isResizeEnable` of undefined there leaves it as the parent class sets it.
 */
export function createCustomClass(
  ParentClass: new (parameters: ElementParameters) => KindElement,
  parentType: AnnotationType,
  config: CustomAnnotConfig,
  fixed: Partial<CustomAnnotConfig> = {},
): CustomAnnotClass {
  const {
    customType,
    isResizeEnable,
    isAlwaysShow = true,
    isAlwaysShowControlBar = false,
    classNames = [],
    locked = false,
    autoFocusOnClick = false,
    autoFocusOnEnter = false,
    dataset = [],
    events = DEFAULT_ELEMENT_EVENTS,
  } = { ...config, isResizeEnable: config.isResizeEnable ?? true, ...fixed }
  if (!customType) throw new Error('自定义annotation的"customType"不能为空')
  if (isBuiltinType(customType)) throw new Error(`"${customType}"不能作为自定义annotation的"customType"`)

  return class CustomAnnotationElement extends ParentClass {
    static readonly ParentType = parentType

    constructor(parameters: ElementParameters) {
      addLook(parameters.data, classNames, dataset)
      super(parameters)
      this.customType = customType
      this.isResizeEnable = isResizeEnable ?? this.isResizeEnable
      this.autoFocusOnClick = autoFocusOnClick
      this.autoFocusOnEnter = autoFocusOnEnter
      this.events = events
      this.locked = locked
      this.isAlwaysShow = isAlwaysShowControlBar || isAlwaysShow
      this.isAlwaysShowControlBar = isAlwaysShowControlBar
    }
  }
}

/** A record that has been shown before already carries these, and does not get them twice. */
function addLook(data: AnnotationData, classNames: readonly string[], dataset: readonly DatasetEntry[]): void {
  data.classNames = [...new Set([...(data.classNames ?? []), ...classNames])]
  data.dataset = [...new Map([...(toDatasetEntries(data.dataset) ?? []), ...dataset])]
}
