import { computed, reactive, shallowRef, watch } from 'vue'
import { PARSE_TYPES } from '@/session/api/codes'
import { getFileIconSuffix } from '@/session/api/fileKinds'
import { featurePerimeter } from '@/session/perimeters'
import { hasExcelType } from './file-checks'
import type { UploadFileEntry } from './UploadFileEntry'

const PARSE_CONFIG_SUPPORT_TYPES = ['doc', 'docx', 'xls', 'xlsx']

/** How the server is to read two Word or Excel documents: as HTML (aspose) or as pages (skelmar). */
export function useParseMode() {
  const names = shallowRef(['', ''])
  const parseMode = shallowRef<string>(PARSE_TYPES.skelmar)

  const isVisible = computed(
    () =>
      featurePerimeter.enableSelectParaseMode() &&
      names.value.every((name) => PARSE_CONFIG_SUPPORT_TYPES.includes(getFileIconSuffix(name))),
  )
  const isExcelFiles = computed(() => names.value.every(hasExcelType))

  // HTML is the first offer, and the only one for two workbooks
  for (const condition of [isVisible, isExcelFiles]) {
    watch(condition, (holds) => {
      if (holds) parseMode.value = PARSE_TYPES.aspose
    })
  }

  return reactive({
    parseMode,
    isVisible,
    isExcelFiles,
    isSkelmar: computed(() => !isVisible.value || parseMode.value === PARSE_TYPES.skelmar),
    follow(slots: readonly (UploadFileEntry | undefined)[]) {
      names.value = slots.map((entry) => entry?.name ?? '')
    },
  })
}
