import { computed, onScopeDispose } from 'vue'
import { useLifetime } from '@/base/timing/useLifetime'
import { useNotices } from '../notices'
import { draftOf } from './drafts'
import { formatHTMLForApi } from './html'

/** What tells the user that the message did not arrive, and where its text is to be found again. */
interface FailureTexts {
  failure: string
  place: string
}

/** The message that belongs to one order, and its sending by `post`, which takes stored HTML. */
export function useDraft(order: number, post: (content: string) => Promise<unknown>, texts: FailureTexts) {
  const { notifyFailure, notifyUnsent } = useNotices()
  const lifetime = useLifetime()
  const draft = draftOf(order)
  draft.isShown = true
  onScopeDispose(() => {
    draft.isShown = false
  })
  /** The browser leaves a line break in an editor that has been emptied. */
  const hasText = computed(() => !['', '<br>'].includes(draft.text.trim()))
  const canSend = computed(() => !draft.sending && draft.uploads.size === 0 && hasText.value)

  async function deliver(text: string): Promise<boolean> {
    try {
      await post(formatHTMLForApi(text))
    } catch (failure) {
      // the draft may have been replaced meanwhile
      if (!draft.text.includes(text)) draft.text = text + draft.text
      if (lifetime.aborted) draft.closeNotice = notifyUnsent(failure, texts.failure, texts.place)
      else notifyFailure(failure, texts.failure)
      return false
    }
    // what has been typed meanwhile stays
    if (draft.text === text) draft.text = ''
    return true
  }

  /** One sending at a time. Resolves with whether it has arrived. */
  async function send(): Promise<boolean> {
    if (!canSend.value) return false
    draft.closeNotice?.()
    const { text } = draft
    draft.sending = { text, hasArrived: deliver(text) }
    const hasArrived = await draft.sending.hasArrived
    draft.sending = undefined
    return hasArrived
  }

  return { draft, hasText, canSend, send }
}
