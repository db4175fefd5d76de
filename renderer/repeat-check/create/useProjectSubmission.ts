import { computed, shallowRef } from 'vue'
import { EventBus } from '@/base/EventBus'
import { t } from '@/base/i18n'
import { useLifetime } from '@/base/timing/useLifetime'
import { UPLOAD_TYPE } from '@/session/api/codes'
import { createSimilarityProject } from '@/session/api/similarity'
import { showFailure } from '@/session/errors/showFailure'
import { featurePerimeter } from '@/session/perimeters'
import { store } from '@/store/store'
import { buildSimilarityProjectRequest } from './buildSimilarityProjectRequest'
import { buildSimilarityUploadForm } from './buildSimilarityUploadForm'
import type { ProjectForm } from './ProjectForm'
import { type DocumentIntake, MAX_DOCUMENTS } from './useDocumentIntake'

/** Creates the project, unless it is `existingId`, and hands its documents to the upload queue. */
export function useProjectSubmission(form: ProjectForm, intake: DocumentIntake, existingId?: number) {
  const isBaselineLayout = featurePerimeter.enableBenchmarkFileAndHybridRepeatCheck()
  const isSubmitting = shallowRef(false)
  const lifetime = useLifetime()

  /** Said under the list, since the button is disabled meanwhile. */
  const tooManyMessage = computed(() => {
    if (!isBaselineLayout || intake.fileList.length <= MAX_DOCUMENTS) return ''
    return form.useBaseline ? t('查重文档支持上传1-10份') : t('最小上传文档数为2，最大上传文档数为10')
  })

  const canSubmit = computed(() => {
    if (intake.isTaking || tooManyMessage.value) return false
    return form.useBaseline ? Boolean(intake.baseline) && intake.fileList.length >= 1 : intake.fileList.length >= 2
  })

  async function createProject() {
    return (await createSimilarityProject(buildSimilarityProjectRequest(form, isBaselineLayout))).data.id
  }

  /** True when the upload is under way. */
  async function send(): Promise<boolean> {
    isSubmitting.value = true
    try {
      // taken now: what is sent is what has been checked, whatever the user does to the lists meanwhile
      const { baseline, fileList: documents } = intake
      if (!(await intake.confirmDamaged()) || lifetime.aborted) return false
      const projectId = existingId ?? (await createProject())
      const withMeta = featurePerimeter.enableShowCompareDocInfoDiff()
      const formData = buildSimilarityUploadForm({ projectId, form, baseline, documents, withMeta })
      store.dispatch('uploadFilesModule/addUploadFiles', { type: UPLOAD_TYPE.SIMILARITY, formData, projectId })
      EventBus.emit('start-upload-files')
      return true
    } catch (failure) {
      showFailure(failure)
      return false
    } finally {
      isSubmitting.value = false
    }
  }

  return { isSubmitting, canSubmit, tooManyMessage, send }
}
