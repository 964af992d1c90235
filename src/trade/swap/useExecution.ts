/*
 * Runs a swap and keeps its state in a store outside the components, so that callers of the hook
 * share one execution. `execute` moves it from idle to running, updates the step as `send` reports
 * it, and ends in idle or failed. A change of session resets the state, and late results of the
 * old session are dropped.
 */
import { create } from 'zustand'
import { keyPageFailure } from '../../../workers/failures'
import { onSessionChange, sessionGuard } from '../../api/sessionGuard'
import { useT } from '../../i18n/i18n'
import { humanError } from '../../ui/humanError'
import { toast } from '../../ui/toast'
import type { SwapOrder } from './engine'
import { useSendSwap } from './useSendSwap'

type Execution =
  | { status: 'idle' }
  /** The swap continues while its progress is hidden. */
  | { status: 'running'; step: string; isHidden: boolean }
  | { status: 'failed'; message: string; needsSettings: boolean }

const IDLE: Execution = { status: 'idle' }

/** Outlives the swap screen, which the user may leave. */
const useStore = create<{ execution: Execution }>()(() => ({ execution: IDLE }))
const show = (execution: Execution) => useStore.setState({ execution })
onSessionChange(() => show(IDLE))

function isHidden(): boolean {
  const { execution } = useStore.getState()
  return execution.status === 'running' && execution.isHidden
}

function setHidden(hidden: boolean) {
  const { execution } = useStore.getState()
  if (execution.status === 'running') show({ ...execution, isHidden: hidden })
}

/** Executes one swap at a time, and then opens its progress page. */
export function useExecution() {
  const t = useT()
  const send = useSendSwap()
  const { execution } = useStore()

  async function execute(order: SwapOrder, onSent: () => void) {
    // Asks the store, since the `execution` of the last render could be out of date when the user
    // taps twice.
    if (useStore.getState().execution.status === 'running') return
    const isSameSession = sessionGuard()
    // Each step replaces the whole state, so the hidden flag has to be carried over.
    const onStatus = (step: string) => {
      if (isSameSession()) show({ status: 'running', step, isHidden: isHidden() })
    }
    // Marks the swap as running before the first `await`, which is what turns a second call away.
    onStatus(t('构建交易…'))
    try {
      const openProgress = await send(order, onStatus)
      if (!isSameSession()) return
      onSent()
      // Has to come before `show(IDLE)`, because `isHidden` is false as soon as nothing is
      // running.
      if (isHidden()) toast(t('兑换已提交'))
      else openProgress()
      show(IDLE)
    } catch (error) {
      if (!isSameSession()) return
      if (isHidden()) toast(t('兑换失败'))
      const needsSettings = keyPageFailure(error).code === 'NO_SCREEN_LOCK'
      show({ status: 'failed', message: humanError(error), needsSettings })
    }
  }

  return {
    execution,
    execute,
    hide: () => setHidden(true),
    unhide: () => setHidden(false),
    dismiss: () => show(IDLE),
  }
}
