import { randomUuid } from '@/base/values/randomUuid'
import type { IgnoredText } from './ProjectForm'

export function toIgnoredTexts(texts: readonly string[]): IgnoredText[] {
  return texts.map((text) => ({ id: randomUuid(), text: text.trim() })).filter(({ text }) => text)
}
