import { EventBus } from '@/base/EventBus'
import { t } from '@/base/i18n'
import { injectProvided } from '@/base/injectProvided'
import { notification } from '@/base/notices/notification'

/** How a form tells its host that it is done. */
export interface UploadOutcome {
  isUploaded: boolean
}

/** The end of every start whose uploads are queued: tells the user, closes the form and lets the queue run. */
export function useFinishStart(close: (outcome: UploadOutcome) => void) {
  const afterContrastBegin = injectProvided<() => void>('afterContrastBegin')
  return (message = t('创建成功，上传中...')) => {
    notification.success(message)
    afterContrastBegin()
    close({ isUploaded: true })
    EventBus.emit('start-upload-files')
  }
}
