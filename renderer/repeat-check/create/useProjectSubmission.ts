import { compact } from 'lodash-es'
import { computed, shallowRef } from 'vue'
import { EventBus } from '@/base/EventBus'
import { t } from '@/base/i18n'
import { useLifetime } from '@/base/timing/useLifetime'
import { UPLOAD_TYPE } from '@/session/api/codes'
import { createSimilarityProject, deleteSimilarityProject } from '@/session/api/similarity'
import { featurePerimeter } from '@/session/perimeters'
import type { UploadItem } from '@/session/protocol/UploadQueueEntry'
import { store } from '@/store/store'
import { seeStartThrough } from '@/upload/seeStartThrough'
import { buildSimilarityProjectRequest } from './buildSimilarityProjectRequest'
import { buildSimilarityUploadForm } from './buildSimilarityUploadForm'
import type { ProjectForm } from './ProjectForm'
import { type DocumentIntake, MAX_DOCUMENTS } from './useDocumentIntake'

/** Creates the project, unless it is `existingId`, and hands its documents to the upload queue. */
export function useProjectSubmission(form: ProjectForm, intake: DocumentIntake, existingId?: number) {
  const isBaselineLayout = featurePerimeter.enableBenchmarkFileAndHybridRepeatCheck()
  const isSubmitting = shallowRef(false)
  const lifetime = useLifetime()
  /** The user has closed the dialog. Whoever only leaves the page still wants the project. */
  const givenUp = new AbortController()

  /** Said under the list, since the button is disabled meanwhile. */
  const tooManyMessage = computed(() => {
    if (!isBaselineLayout || intake.fileList.length <= MAX_DOCUMENTS) return ''
    return form.useBaseline ? t('查重文档支持上传1-10份') : t('最小上传文档数为2，最大上传文档数为10')
  })

  const canSubmit = computed(() => {
    if (intake.isTaking || tooManyMessage.value) return false
    return form.useBaseline ? Boolean(intake.baseline) && intake.fileList.length >= 1 : intake.fileList.length >= 2
  })

  async function createProject(session: AbortSignal): Promise<number> {
    const { id } = (await createSimilarityProject(buildSimilarityProjectRequest(form, isBaselineLayout))).data
    // nothing stays of a project that its user no longer wants
    if (givenUp.signal.aborted && !session.aborted) await deleteSimilarityProject(id)
    return id
  }

  /** True when the upload is under way. */
  async function send(): Promise<boolean> {
    // taken now: what is sent is what has been checked, whatever the user does to the lists meanwhile
    const { baseline, fileList: documents } = intake
    async function prepare(session: AbortSignal): Promise<UploadItem | undefined> {
      const until = AbortSignal.any([session, givenUp.signal])
      try {
        if (!(await intake.confirmDamaged(until))) return undefined
        const projectId = existingId ?? (await createProject(session))
        until.throwIfAborted()
        const withMeta = featurePerimeter.enableShowCompareDocInfoDiff()
        const formData = buildSimilarityUploadForm({ projectId, form, baseline, documents, withMeta })
        return { type: UPLOAD_TYPE.SIMILARITY, formData, projectId }
      } catch (failure) {
        if (givenUp.signal.aborted) return undefined
        throw failure
      }
    }

    isSubmitting.value = true
    const start = { documents: [compact([baseline, ...documents]).map(({ name }) => name)], prepare }
    const isQueued = await seeStartThrough(start, {
      queue: (upload) => store.dispatch('uploadFilesModule/addUploadFiles', upload),
      canRetry: () => !lifetime.aborted,
    })
    if (isQueued) EventBus.emit('start-upload-files')
    isSubmitting.value = false
    return isQueued
  }

  return { isSubmitting, canSubmit, tooManyMessage, send, giveUp: () => givenUp.abort() }
}
