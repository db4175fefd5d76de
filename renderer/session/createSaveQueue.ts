import { showFailure } from './errors/showFailure'

/**
 * For a list that the server takes only as a whole. Each change waits for the one before, or it would undo it, and so
 * begins with the list as it is then. The user is told of a failure, after which the next change has its turn.
 */
export function createSaveQueue(): (change: () => Promise<void>) => void {
  let saving: Promise<unknown> = Promise.resolve()
  return (change) => {
    saving = saving.then(change).catch(showFailure)
  }
}
