import { computed, ref } from 'vue'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import { type DiffOption, type DiffOptionValues, optionValue } from './DiffOption'
import { DEFAULT_VISIBLE_DIFF_FIELDS, listDiffOptions, OCR_HAS_CHILDREN_CONFIG } from './optionTables'

/** Writes a comparison's stored, flat settings into option values, in place. */
function mergeConfig(values: DiffOptionValues, stored: CompareConfig): void {
  const settings = new Map<string, DiffOptionValues[string] | undefined>(Object.entries(stored))
  for (const [field, value] of Object.entries(values)) {
    if (typeof value !== 'object') values[field] = settings.get(field) ?? value
    else for (const child of Object.keys(value)) value[child] = String(settings.get(child) ?? '')
  }
}

/** The options on offer, the values that a screen edits, and the way from these to a `CompareConfig` and back. */
export function useDiffConfig() {
  const ocrConfig = computed(listDiffOptions)
  const recompareConfig = ref<DiffOptionValues>({})
  const disabledConfigFields = computed(() => ocrConfig.value.filter((o) => o.disabled).map((o) => o.field))

  function valuesWith(isChecked: (option: DiffOption) => boolean): DiffOptionValues {
    return Object.fromEntries(ocrConfig.value.map((option) => [option.field, optionValue(option, isChecked(option))]))
  }

  function formatterRecompareConfig(values: DiffOptionValues): CompareConfig {
    const config: CompareConfig = {}
    for (const [field, value] of Object.entries(values)) {
      if (disabledConfigFields.value.includes(field)) continue
      const isGroup = OCR_HAS_CHILDREN_CONFIG.includes(field) && typeof value === 'object'
      Object.assign(config, isGroup ? { ...value, ...config } : { [field]: value })
    }
    return config
  }

  function removeDiffOptionsSelected(field: string) {
    const option = ocrConfig.value.find((offered) => offered.field === field)
    if (option) recompareConfig.value[field] = optionValue(option, false)
  }

  return {
    ocrConfig,
    recompareConfig,
    disabledConfigFields,
    getDefaultRecompareConfig: (isAllCheck = false) => valuesWith(() => isAllCheck),
    /** Values with just the `DEFAULT_VISIBLE_DIFF_FIELDS` checked. */
    getDefaultVisibleConfig: () => valuesWith(({ field }) => DEFAULT_VISIBLE_DIFF_FIELDS.includes(field)),
    mergeConfig,
    formatterRecompareConfig,
    removeDiffOptionsSelected,
  }
}
