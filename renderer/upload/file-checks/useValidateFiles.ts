import { shallowRef } from 'vue'
import { t } from '@/base/i18n'
import { askToConfirm } from '@/base/notices/askToConfirm'
import { type ProbeFailure, validateFiles } from './validateFiles'

interface ConfirmOptions {
  /** Go on after the first damaged file. */
  allFiles?: boolean
  showConfirm?: boolean
  /** Once it is aborted nobody is asked, and the probe rejects. */
  until?: AbortSignal
}

/** The probe for damaged files with the user's decision, and the marks of the files that they did not go on with. */
export function useValidateFiles() {
  const showFileErrorTipIndexArr = shallowRef<number[]>([])
  const showFileErrorTipNameArr = shallowRef<string[]>([])

  function mark(failures: readonly ProbeFailure[]) {
    showFileErrorTipIndexArr.value = failures.map(({ index }) => index)
    showFileErrorTipNameArr.value = failures.map(({ name }) => name)
  }

  const resetFileErrorTipIndexArr = () => mark([])
  const showConfirm = () => askToConfirm(t('文件可能已损坏，请确认是否继续比对？'), t('提示'), t('继续比对'))

  async function validateFilesConfirm(
    files: readonly File[],
    options: ConfirmOptions = { allFiles: true, showConfirm: true },
  ): Promise<ProbeFailure[] | undefined> {
    const failures = await validateFiles(files, options)
    options.until?.throwIfAborted()
    if (!failures) resetFileErrorTipIndexArr()
    else if (options.showConfirm) {
      if (await showConfirm()) resetFileErrorTipIndexArr()
      else if (options.allFiles) mark(failures)
    }
    return failures
  }

  /** Probes all files. False when some seem damaged and their user does not go on with them. Rejects after `until`. */
  async function confirmFiles(files: readonly File[], until: AbortSignal): Promise<boolean> {
    await validateFilesConfirm(files, { allFiles: true, showConfirm: true, until })
    until.throwIfAborted()
    return showFileErrorTipIndexArr.value.length === 0
  }

  function removeErrorTip(key: number | string) {
    showFileErrorTipIndexArr.value = showFileErrorTipIndexArr.value.filter((index) => index !== key)
    showFileErrorTipNameArr.value = showFileErrorTipNameArr.value.filter((name) => name !== key)
  }

  return {
    showFileErrorTipIndexArr,
    showFileErrorTipNameArr,
    validateFilesConfirm,
    confirmFiles,
    showConfirm,
    removeErrorTip,
    resetFileErrorTipIndexArr,
  }
}
