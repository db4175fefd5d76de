import { reactive } from 'vue'

/** One message, from its first letter until the server has it. */
export interface Draft {
  /** HTML. It may be a host's text: clean it before showing it. */
  text: string
  /** The pictures that are on their way into the text. */
  readonly uploads: Set<symbol>
  /** While the text is on its way to the server. */
  sending?: { text: string; hasArrived: Promise<boolean> }
  /** Closes the notice that says where the unsent text is. */
  closeNotice?: () => void
  /** Its editor is on the screen. */
  isShown?: boolean
}

/** Stands in the place of an order's id where the message begins a new order. */
export const NEW_ORDER = 0

/** Drafts by the order that they belong to. They outlast the windows in which they are written. */
const drafts = new Map<number, Draft>()

export function draftOf(order: number): Draft {
  const draft = drafts.get(order) ?? reactive<Draft>({ text: '', uploads: new Set() })
  drafts.set(order, draft)
  return draft
}

/** The user gives it up. What has been sent stays until the server has answered. */
export function dropDraft(draft: Draft): void {
  draft.text = draft.sending?.text ?? ''
  draft.uploads.clear()
  draft.closeNotice?.()
}

/** Drops the drafts of a window that the user closes: what waits elsewhere stays. */
export function dropShownDrafts(): void {
  for (const draft of drafts.values()) if (draft.isShown) dropDraft(draft)
}

/** Drops all drafts before the next user: a message that is still on its way doesn't come back either. */
export function forgetDrafts(): void {
  for (const draft of drafts.values()) dropDraft(draft)
  drafts.clear()
}
