import Sortable from 'sortablejs'
import { onMounted, onScopeDispose } from 'vue'

interface RowDrag {
  getTable(): HTMLElement | null | undefined
  /** The id of the row at a place. */
  idAt(place: number): number
  onStart(): void
  onDrop(id: number, place: number): void
}

/** Lets the rows of a `ListTable`, each a `tbody`, be dragged by their `.drag-btn`. */
export function useRowDrag({ getTable, idAt, onStart, onDrop }: RowDrag): void {
  let sortable: Sortable | undefined
  let id = 0
  let follower: Node | null = null

  function initSortable(table: HTMLElement) {
    return Sortable.create(table, {
      animation: 150,
      draggable: 'tbody',
      handle: '.drag-btn',
      filter: '.is-disabled',
      // not every browser starts a drag of its own from a button
      forceFallback: true,
      onChoose({ oldDraggableIndex = 0 }) {
        id = idAt(oldDraggableIndex)
      },
      onStart({ item }) {
        follower = item.nextSibling
        onStart()
      },
      onEnd({ item, newDraggableIndex = 0 }) {
        // The rows are Vue's, which must find them as it left them. One that a refresh has removed stays away. One in its
        // place is left alone: put there again, it would lose the drag's own click, and the library swallow the next one.
        if (!follower) item.remove()
        else if (item.nextSibling !== follower) table.insertBefore(item, follower)
        onDrop(id, newDraggableIndex)
      },
    })
  }

  onMounted(() => {
    const table = getTable()
    sortable = table ? initSortable(table) : undefined
  })
  onScopeDispose(() => sortable?.destroy())
}
