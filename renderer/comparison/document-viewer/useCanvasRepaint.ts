import { onScopeDispose, type Ref } from 'vue'
import { awaitAnimationFrame } from '@/base/timing/awaitAnimationFrame'

/** A window that was hidden for long can come back with blank canvases; hiding each for a frame has it painted anew. */
export function useCanvasRepaint(area: Readonly<Ref<HTMLElement | null>>): void {
  async function repaint() {
    if (document.visibilityState !== 'visible') return
    await awaitAnimationFrame()
    for (const { style } of area.value?.querySelectorAll('canvas') ?? []) {
      style.display = 'none'
      await awaitAnimationFrame()
      style.display = ''
    }
  }

  document.addEventListener('visibilitychange', repaint)
  onScopeDispose(() => document.removeEventListener('visibilitychange', repaint))
}
