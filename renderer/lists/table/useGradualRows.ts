import { shallowRef, watch } from 'vue'

/** As many new rows as a slow machine builds and lays out without a pause that anybody feels. */
const NEW_ROWS_PER_TASK = 10

/** The rows to draw. Those already drawn follow at once; new ones come a few per frame, from the top. */
export function useGradualRows<Row extends { id: number }>(getRows: () => readonly Row[]) {
  const drawn = shallowRef<readonly Row[]>([])

  watch(
    getRows,
    (rows, _, onCleanup) => {
      let frame = 0
      function drawMore() {
        const drawnIds = new Set(drawn.value.map(({ id }) => id))
        let newRows = 0
        drawn.value = rows.filter(({ id }) => drawnIds.has(id) || ++newRows <= NEW_ROWS_PER_TASK)
        if (newRows > NEW_ROWS_PER_TASK) frame = requestAnimationFrame(drawMore)
      }
      drawMore()
      onCleanup(() => cancelAnimationFrame(frame))
    },
    { immediate: true },
  )

  return drawn
}
