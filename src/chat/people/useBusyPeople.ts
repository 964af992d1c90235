import { useRef, useState } from 'react'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'

/** Runs one request per person at a time, and ignores further taps. */
export function useBusyPeople() {
  const running = useRef(new Set<number>())
  const [busyIds, setBusyIds] = useState<ReadonlySet<number>>(new Set())

  /** Returns whether it succeeded. `failure` is a source text, the title of the alert. */
  async function run(userId: number, work: () => Promise<unknown>, failure: string) {
    if (running.current.has(userId)) return false
    running.current.add(userId)
    setBusyIds(new Set(running.current))
    try {
      await work()
      return true
    } catch (error) {
      void showMessage(failure, humanError(error))
      return false
    } finally {
      running.current.delete(userId)
      setBusyIds(new Set(running.current))
    }
  }

  return { busyIds, run }
}
