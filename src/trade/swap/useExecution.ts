import { useNavigation } from '@react-navigation/native'
import { useRef, useState } from 'react'
import { useSession } from '../../account/session'
import { Usage } from '../../api/account'
import { type SwapToken, Tx } from '../../api/wallet'
import { useT } from '../../i18n/i18n'
import { humanError } from '../../ui/humanError'
import { figure } from './amountEntry'
import { executeSwap, type SwapOrder } from './engine'
import { amountFigure } from './rateText'

const BALANCES_AFTER_MS = 5000
const USUAL_SECONDS = 180

export type Execution =
  | { status: 'idle' }
  | { status: 'running'; step: string }
  | { status: 'failed'; message: string; needsSettings: boolean }

const IDLE: Execution = { status: 'idle' }

/** What a device says that has no way yet to check its owner. */
const NO_DEVICE_CHECK = /not_enrolled|not enrolled|passcode_not_set|no_hardware/i

/** Sends a swap, notes it for the history, and then shows how it goes on. */
export function useSendSwap() {
  const t = useT()
  const { navigate } = useNavigation()

  return async (
    order: SwapOrder,
    toTok: SwapToken,
    { onStatus, onSent }: { onStatus: (step: string) => void; onSent: () => void },
  ) => {
    const { txHash } = await executeSwap(order, { t, onStatus })
    record(order, toTok, txHash)
    setTimeout(() => void useSession.getState().refreshBalances(), BALANCES_AFTER_MS)
    onSent()
    const { route, fromTok, fromChain, toChain, amountIn } = order
    navigate('BridgeStatus', {
      provider: route.provider,
      fromChain,
      toChain,
      txHash,
      fromSym: fromTok.symbol,
      toSym: toTok.symbol,
      fromAmt: amountIn,
      toAmt: amountFigure(route.amountOutReadable ?? 0),
      etaSec: route.etaSec || USUAL_SECONDS,
    })
  }
}

/** The swap is on its way: without these records only its history is poorer. */
function record(order: SwapOrder, toTok: SwapToken, txHash: string) {
  const { route, fromTok, fromChain, toChain, fromAddress, amountIn } = order
  const isCross = fromChain !== toChain
  Tx.record({
    chain: fromChain,
    txHash,
    category: isCross ? 'bridge' : 'swap',
    fromAddress,
    toAddress: fromAddress,
    tokenSymbol: fromTok.symbol,
    amountRaw: amountIn,
    toTokenSymbol: toTok.symbol,
    toAmountRaw: route.amountOutReadable ? figure(route.amountOutReadable) : undefined,
  }).catch(() => {})
  void Usage.swap({
    provider: route.provider,
    fromChain,
    toChain,
    fromToken: fromTok.symbol,
    toToken: toTok.symbol,
    amountInUsd: Number(route.amountInUsd) || 0,
    amountOutUsd: Number(route.amountOutUsd) || 0,
    isCross,
  })
}

/** Carries a swap out, once at a time, and then shows how it goes on. */
export function useExecution(onSent: () => void) {
  const t = useT()
  const send = useSendSwap()
  const [execution, setExecution] = useState(IDLE)
  const running = useRef(false)

  async function execute(order: SwapOrder, toTok: SwapToken) {
    if (running.current) return
    running.current = true
    setExecution({ status: 'running', step: t('构建交易…') })
    try {
      const onStatus = (step: string) => setExecution({ status: 'running', step })
      const done = () => {
        onSent()
        setExecution(IDLE)
      }
      await send(order, toTok, { onStatus, onSent: done })
    } catch (error) {
      const wording = error instanceof Error ? error.message : String(error)
      const needsSettings = NO_DEVICE_CHECK.test(wording)
      setExecution({ status: 'failed', message: humanError(error), needsSettings })
    } finally {
      running.current = false
    }
  }

  return { execution, execute, dismiss: () => setExecution(IDLE) }
}
