import { type InjectionKey, inject, onScopeDispose, provide } from 'vue'
import { openInNewWindow } from '@/base/address/openInNewWindow'
import { failureMessage } from '@/session/errors/failureMessage'
import { isCompleteAddress } from '@/session/request/addresses'

/** What a widget asks its host to show. The message is plain text. */
export interface WidgetNotice {
  type: 'success' | 'error' | 'warning' | 'info'
  message: string
  /** It stays until this is aborted or the user closes it. Absent, it goes by itself. */
  until?: AbortSignal
}

function createNotices(notify: (notice: WidgetNotice) => void) {
  return {
    notify,
    notifyFailure: (failure: unknown, fallback: string) =>
      notify({ type: 'error', message: failureMessage(failure, fallback) }),
    /**
     * For what failed after its window had been closed. `place` is where the user finds the content again. Returns the
     * function that closes the notice, for when that is no longer true.
     */
    notifyUnsent(failure: unknown, text: string, place: string): () => void {
      const reason = failureMessage(failure, '')
      const message = `${text}${reason && `${reason}。`}内容保留在${place}中，可再次发送。`
      const ending = new AbortController()
      notify({ type: 'error', message, until: ending.signal })
      return () => ending.abort()
    },
    /** Says why a window has closed by itself. */
    notifySignedOff: () => notify({ type: 'warning', message: '登录已失效，窗口已关闭；已填写的内容会保留。' }),
    /** Opens a page whose host a build may leave unset. `name` is what the warning then calls it. */
    openOutside(address: string, name: string) {
      if (isCompleteAddress(address)) openInNewWindow(address)
      else notify({ type: 'warning', message: `尚未配置${name}的地址` })
    },
  }
}

type Notices = ReturnType<typeof createNotices>

const NOTICES: InjectionKey<Notices> = Symbol('widget notices')

/**
 * Makes a widget's root the one that tells the host. Notices do not climb as events: a call may fail after its view
 * has gone, and a view that has gone can emit nothing. The host's `notifyClass` is raised above the modals.
 */
export function provideNotices(notify: Notices['notify'], notifyClass?: string): Notices {
  if (notifyClass) {
    const style = document.head.appendChild(document.createElement('style'))
    style.textContent = `.${CSS.escape(notifyClass)} { z-index: 9001 !important }`
    onScopeDispose(() => style.remove())
  }
  const notices = createNotices(notify)
  provide(NOTICES, notices)
  return notices
}

export function useNotices(): Notices {
  const notices = inject(NOTICES)
  if (!notices) throw new Error('This view needs the root of a widget above it')
  return notices
}
