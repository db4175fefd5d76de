/** Whether a parent page holds this one in a frame. */
export function isFramed(): boolean {
  return window.parent !== window
}

/** `msg` describes the request for people. The arguments travel as `date`: the workbench spells it so. */
export function postToParent(type: string, msg = '', date: object | '' = ''): undefined {
  window.parent.postMessage({ msg, type, date }, '*')
}

/** The types of the parent's messages that answer a request without naming it. */
type AnswerType = 'isOpenMenu' | 'getCurrentUserToken' | 'getRouteQueryApi'

const waiting = new Map<unknown, (answer: unknown) => void>()

/** The parent's next answer of that type. A second caller takes the place of the first; there is no time-out. */
export function parentAnswer(type: AnswerType): Promise<unknown> {
  return new Promise((resolve) => waiting.set(type, resolve))
}

export function deliverParentAnswer(type: unknown, answer: unknown): void {
  waiting.get(type)?.(answer)
  waiting.delete(type)
}
