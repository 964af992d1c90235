import { useRef, useState } from 'react'
import { keyPageFailure } from '../../../workers/failures'
import { useT } from '../../i18n/i18n'
import { humanError } from '../../ui/humanError'
import type { SwapOrder } from './engine'
import { useSendSwap } from './useSendSwap'

type Execution =
  | { status: 'idle' }
  | { status: 'running'; step: string }
  | { status: 'failed'; message: string; needsSettings: boolean }

const IDLE: Execution = { status: 'idle' }

/** Executes one swap at a time, and then opens its progress page. */
export function useExecution(onSent: () => void) {
  const t = useT()
  const send = useSendSwap()
  const [execution, setExecution] = useState(IDLE)
  const running = useRef(false)

  async function execute(order: SwapOrder) {
    if (running.current) return
    running.current = true
    setExecution({ status: 'running', step: t('构建交易…') })
    try {
      const onStatus = (step: string) => setExecution({ status: 'running', step })
      const done = () => {
        onSent()
        setExecution(IDLE)
      }
      await send(order, { onStatus, onSent: done })
    } catch (error) {
      const needsSettings = keyPageFailure(error).code === 'NO_SCREEN_LOCK'
      setExecution({ status: 'failed', message: humanError(error), needsSettings })
    } finally {
      running.current = false
    }
  }

  return { execution, execute, dismiss: () => setExecution(IDLE) }
}
