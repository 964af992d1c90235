import { useRef, useState } from 'react'
import { translated } from '../i18n/i18n'
import { showMessage } from './dialogs'
import { humanError } from './humanError'

/**
 * Runs one request at a time; further taps do nothing until it has ended. Given the source text of a
 * title, it tells under that what has failed; else the failure is the caller's.
 */
export function useBusy() {
  const [busy, setBusy] = useState(false)
  const isRunning = useRef(false)

  async function run(work: () => Promise<unknown>, failure?: string, clear?: string) {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    try {
      await work()
    } catch (error) {
      if (!failure) throw error
      void showMessage(translated(failure, clear), humanError(error))
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }
  return { busy, run }
}
