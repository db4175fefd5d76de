import type { Mark } from './PageAnnotation'

/**
 * Shows or hides the buttons of a mark that come with the pointer, beside those that are always there.
 * False, and nothing changes, for a mark that has none of the latter.
 */
export function toggleHoverIcons({ controlBar, customData }: Mark, visible: boolean): boolean {
  const fixedClasses = customData?.operaionsFixed
  if (!fixedClasses || !controlBar?.ctrls.size) return false
  const icons = [...controlBar.wrapper.querySelectorAll('.operation-icon')]
  const others = icons.filter((icon) => !fixedClasses.some((name) => icon.classList.contains(name)))
  if (others.length === icons.length) return false
  for (const icon of others) icon.classList.toggle('hide', !visible)
  return true
}
