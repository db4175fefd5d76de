import { shallowRef, watch } from 'vue'
import type { ListRow } from './ListColumn'

/** As many new rows as a slow machine builds and lays out without a pause that anybody feels. */
const NEW_ROWS_PER_TASK = 5
/** Lets a frame in between. In an animation frame, building the rows and painting them would be one task. */
const PAUSE_MS = 8

/** The rows to draw. Those already drawn follow at once; new ones come a few at a time, from the top. */
export function useGradualRows<Row extends ListRow>(getRows: () => readonly Row[]) {
  const drawn = shallowRef<readonly Row[]>([])

  watch(
    getRows,
    (rows, _, onCleanup) => {
      let timer: ReturnType<typeof setTimeout> | undefined
      function drawMore() {
        const drawnIds = new Set(drawn.value.map(({ id }) => id))
        let newRows = 0
        drawn.value = rows.filter(({ id }) => drawnIds.has(id) || ++newRows <= NEW_ROWS_PER_TASK)
        if (newRows > NEW_ROWS_PER_TASK) timer = setTimeout(drawMore, PAUSE_MS)
      }
      drawMore()
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )

  return drawn
}
