import { useRef, useState } from 'react'
import { translated } from '../i18n/i18n'
import { showMessage } from './dialogs'
import { humanError } from './humanError'

/**
 * Runs one request at a time and ignores further taps until it has finished. `failure` is a source
 * text, the title of the error message. Without it, errors are thrown.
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
