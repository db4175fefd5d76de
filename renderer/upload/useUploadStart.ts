import type { Ref } from 'vue'
import { EventBus } from '@/base/EventBus'
import { t } from '@/base/i18n'
import { injectProvided } from '@/base/injectProvided'
import { notification } from '@/base/notices/notification'
import { useLifetime } from '@/base/timing/useLifetime'
import { seeStartThrough, type UploadStart } from './seeStartThrough'

/** How a form tells its host that it is done. */
export interface UploadOutcome {
  isUploaded: boolean
}

/**
 * What a form hands its uploads to. A function and no event: its user may leave in the middle of a start, and Vue drops
 * the events of a component that has gone.
 */
export interface UploadReceiver<Uploads> {
  onAddNeedUploadFiles?: (uploads: Uploads) => void
}

interface UploadForm<Uploads> {
  isLoading: Ref<boolean>
  queue(uploads: Uploads): void
  close(outcome: UploadOutcome): void
}

/** The starts of a form. Each tells the user that the uploads are queued, closes the form and lets the queue run. */
export function useUploadStart<Uploads>({ isLoading, queue, close }: UploadForm<Uploads>) {
  const afterContrastBegin = injectProvided<() => void>('afterContrastBegin')
  const lifetime = useLifetime()
  return async (start: UploadStart<Uploads>, success = t('创建成功，上传中...')) => {
    isLoading.value = true
    if (await seeStartThrough(start, { queue, canRetry: () => !lifetime.aborted })) {
      notification.success(success)
      afterContrastBegin()
      close({ isUploaded: true })
      EventBus.emit('start-upload-files')
    }
    isLoading.value = false
  }
}
