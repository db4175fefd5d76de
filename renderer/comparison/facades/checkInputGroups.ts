import { watchEffect } from 'vue'
import type { CompareData, DisplayOptions, FeatureFlags, PdfCompareProps, ViewerConfig } from '../PdfCompareProps'

interface AcceptedKeys {
  displayOptions: readonly (keyof DisplayOptions)[]
  featureFlags: readonly (keyof FeatureFlags)[]
}

const COMPARE_DATA_KEYS: readonly (keyof CompareData)[] = [
  'compareId',
  'filteredDiffResult',
  'diffCount',
  'filesInfo',
  'compareDetail',
  'documentUrl',
  'fileId',
]
const HTML_SIDE_KEYS: readonly (keyof ViewerConfig)[] = ['leftViewerType', 'leftHtmlContent']

/** Tells the developer of a page when it gives a facade too little or too much. The view gets the groups either way. */
export function checkInputGroups(facade: string, props: Readonly<PdfCompareProps>, accepted: AcceptedKeys): void {
  watchEffect(() => {
    const subject = `[${facade}] compareData`
    if (hasRequiredKeys(subject, props.compareData, COMPARE_DATA_KEYS)) {
      warnOfUnknownKeys(subject, props.compareData, COMPARE_DATA_KEYS)
    }
  })
  watchEffect(() => warnOfUnknownKeys(`[${facade}] displayOptions`, props.displayOptions, accepted.displayOptions))
  watchEffect(() => warnOfUnknownKeys(`[${facade}] featureFlags`, props.featureFlags, accepted.featureFlags))
}

export function checkLeftSideIsHtml(facade: string, config: ViewerConfig | null): void {
  const subject = `[${facade}] viewerConfig`
  if (!hasRequiredKeys(subject, config, HTML_SIDE_KEYS)) return
  if (config?.leftViewerType === 'html') {
    warnOfUnknownKeys(subject, config, [...HTML_SIDE_KEYS, 'rightViewerType', 'rightHtmlContent'])
  } else {
    console.error(`${subject}.leftViewerType 必须为 'html', 当前值: ${config?.leftViewerType}`)
  }
}

function hasRequiredKeys(subject: string, group: object | null | undefined, required: readonly string[]): boolean {
  if (!group) return false
  const missing = required.find((key) => !(key in group))
  if (missing) console.error(`${subject} 缺少必需字段: ${missing}`)
  return !missing
}

function warnOfUnknownKeys(subject: string, group: object | null | undefined, accepted: readonly string[]): void {
  for (const key of Object.keys(group ?? {})) {
    if (!accepted.includes(key)) console.warn(`${subject} 包含未知字段: ${key}`)
  }
}
