/**
 * Builds a detached list with one item per tag, in the given order; tags are set as text, so
 * markup in them stays literal.
 */
export function createTagList(tags: readonly string[], annotationId: string, type: string): HTMLUListElement {
  const list = document.createElement('ul')
  list.className = 'annotation-tag-list'
  list.dataset.annot = annotationId
  list.dataset.annotType = type
  for (const tag of tags) {
    const item = document.createElement('li')
    item.className = 'widget-tag'
    item.textContent = tag
    list.append(item)
  }
  return list
}
