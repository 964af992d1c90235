import { useRef, useState } from 'react'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'

/** Runs one request for each person at a time; further taps do nothing until it has ended. */
export function useBusyPeople() {
  const running = useRef(new Set<number>())
  const [busyIds, setBusyIds] = useState<ReadonlySet<number>>(new Set())

  /** Answers whether it was done. `failure` is the title under which it tells why not, as a source text. */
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
