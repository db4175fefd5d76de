import { shallowReactive } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'

/** Checks of what is put into the two slots. One counts until something newer is put there, or the slot is emptied. */
export function useSlotChecks() {
  const checks = new LoadCounter(useLifetime())
  const isChecking = shallowReactive([false, false])

  async function startCheck<Outcome>(index: number, check: Promise<Outcome>, take: (outcome: Outcome) => void) {
    isChecking[index] = true
    await checks.load(String(index), check, (outcome) => {
      isChecking[index] = false
      take(outcome)
    })
  }

  function dropCheck(index: number) {
    checks.begin(String(index))
    isChecking[index] = false
  }

  return { isChecking, startCheck, dropCheck }
}
