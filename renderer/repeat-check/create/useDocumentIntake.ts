import { compact } from 'lodash-es'
import { computed, proxyRefs, shallowRef, watch } from 'vue'
import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { failureMessage } from '@/session/errors/failureMessage'
import { featurePerimeter } from '@/session/perimeters'
import { store } from '@/store/store'
import {
  checkFileTypeValid,
  checkWordFileSuffixValid,
  commonCheckFileSize,
  getDocumentInfo,
  getFileTypeByName,
  getMaxFileSize,
  hasExcelType,
  useValidateFiles,
} from '@/upload/file-checks'
import { baselineFileAccepts, RELATED_PARTY_TYPES } from './baselineFileAccepts'
import { checkDuplicateFiles } from './checkDuplicateFiles'
import { computeFileHash } from './computeFileHash'
import type { HeldDocument } from './HeldDocument'
import type { ProjectForm } from './ProjectForm'

/** The most documents that a project can have, whatever the list may hold. */
export const MAX_DOCUMENTS = 10

export type DocumentIntake = ReturnType<typeof useDocumentIntake>

/** Decides which files become a project's documents and its baseline. */
export function useDocumentIntake(form: Pick<ProjectForm, 'useBaseline' | 'enable_related_party_check'>) {
  const { config } = store.state
  const fileAccepts = config.similarity_support_file_types ?? ''
  const countLimit = config.similarity_file_count_limit ?? MAX_DOCUMENTS
  const maxFileSize = config.similarity_max_file_size_mb ?? getMaxFileSize()
  const baselineAccepts = computed(() =>
    baselineFileAccepts(config.supported_benchmark_file_types ?? '', form.enable_related_party_check),
  )

  const fileList = shallowRef<readonly HeldDocument[]>([])
  const baseline = shallowRef<HeldDocument>()
  const held = computed(() => compact([baseline.value, ...fileList.value]))
  const isBaselineExcel = computed(() => hasExcelType(baseline.value?.name ?? ''))
  const damage = useValidateFiles()

  /** Files are taken one after the other, so that each is measured against all before it. */
  let lastIntake = Promise.resolve()
  const runningIntakes = shallowRef(0)

  function inTurn(take: (file: File) => Promise<void>) {
    return (files: readonly File[]) => {
      runningIntakes.value++
      lastIntake = lastIntake.then(async () => {
        // the same toast for each of thirty files would push every other one out of the window
        const refusals = new Set<string>()
        for (const file of files) await take(file).catch((refusal) => refusals.add(failureMessage(refusal)))
        for (const refusal of refusals) notification.warning(refusal)
        runningIntakes.value--
      })
      return lastIntake
    }
  }

  async function checkFileValid(file: File, accepts: string) {
    await checkWordFileSuffixValid(file)
    checkFileTypeValid(getFileTypeByName(file.name), accepts)
    commonCheckFileSize(file.size, maxFileSize)
  }

  /** Reads a file; gives nothing when that cannot be read. Throws for a duplicate. */
  async function read(raw: File): Promise<HeldDocument | undefined> {
    const contentHash = await computeFileHash(raw).catch(() => notification.error(t('文件哈希计算失败，请重试')))
    if (!contentHash) return undefined
    const document = { raw, name: raw.name, contentHash }
    if (checkDuplicateFiles([...held.value, document]).length > 0) throw new Error(t('检测到重复文档'))
    if (!featurePerimeter.enableShowCompareDocInfoDiff()) return document
    return { ...document, ...(await getDocumentInfo(raw).catch(console.error)) }
  }

  async function takeDocument(file: File) {
    await checkFileValid(file, fileAccepts)
    if (fileList.value.length >= countLimit) throw new Error(t('最大上传文档数为{count}', { count: countLimit }))
    const document = await read(file)
    if (document) fileList.value = [...fileList.value, document]
  }

  async function takeBaseline(file: File) {
    await checkFileValid(file, baselineAccepts.value)
    if (baseline.value) throw new Error(t('基准文档仅支持上传 1 份'))
    baseline.value = await read(file)
  }

  function remove(document: HeldDocument) {
    damage.removeErrorTip(document.name)
    if (document === baseline.value) baseline.value = undefined
    else fileList.value = fileList.value.filter((other) => other !== document)
  }

  // A workbook is a list of related parties and nothing else; without a baseline there are none to check.
  watch([() => form.useBaseline, isBaselineExcel], ([useBaseline, isExcel]) => {
    if (!useBaseline || isExcel) form.enable_related_party_check = useBaseline
  })

  watch(
    () => form.enable_related_party_check,
    (isOn) => {
      if (!isOn || !baseline.value || RELATED_PARTY_TYPES.includes(`.${getFileTypeByName(baseline.value.name)}`)) return
      remove(baseline.value)
      notification.warning(t('开启关联方查重时，基准文档仅支持 PDF 或 Excel（xls、xlsx）'))
    },
  )

  /** False when some PDFs seem damaged and the user does not want to go on with them. Nobody is asked after `until`. */
  function confirmDamaged(until: AbortSignal): Promise<boolean> {
    return damage.confirmFiles(
      held.value.map(({ raw }) => raw),
      until,
    )
  }

  return proxyRefs({
    fileAccepts,
    baselineAccepts,
    countLimit,
    maxFileSize,
    fileList,
    baseline,
    isBaselineExcel,
    damagedNames: damage.showFileErrorTipNameArr,
    isTaking: computed(() => runningIntakes.value > 0),
    addDocuments: inTurn(takeDocument),
    addBaseline: inTurn(takeBaseline),
    remove,
    confirmDamaged,
  })
}
