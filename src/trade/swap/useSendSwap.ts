import { useNavigation } from '@react-navigation/native'
import { useEffect } from 'react'
import { useSession } from '../../account/session'
import { Usage } from '../../api/account'
import { Tx } from '../../api/wallet'
import { useT } from '../../i18n/i18n'
import { figure } from './amountEntry'
import { executeSwap, type SwapOrder } from './engine'
import { amountFigure } from './rateText'

const BALANCES_AFTER_MS = 5000
const USUAL_SECONDS = 180

/** Sends a swap and records it in the history. Returns the function that opens its progress page. */
export function useSendSwap() {
  const t = useT()
  const { navigate } = useNavigation()

  // Loads the screen's code early, because the connection may be lost after the payment.
  useEffect(() => {
    import('../bridge/BridgeStatus').catch(() => {}) // opening the screen tries again
  }, [])

  return async (order: SwapOrder, onStatus: (step: string) => void) => {
    const { txHash } = await executeSwap(order, { t, onStatus })
    record(order, txHash)
    setTimeout(() => void useSession.getState().refreshBalances(), BALANCES_AFTER_MS)
    const { route, fromTok, toTok, fromChain, toChain, amountIn } = order
    const progress = {
      provider: route.provider,
      fromChain,
      toChain,
      txHash,
      fromSym: fromTok.symbol,
      toSym: toTok.symbol,
      fromAmt: amountIn,
      toAmt: amountFigure(route.amountOutReadable ?? 0),
      etaSec: route.etaSec || USUAL_SECONDS,
    }
    return () => navigate('BridgeStatus', progress)
  }
}

/** Records a sent swap. A failure only affects the history. */
function record(order: SwapOrder, txHash: string) {
  const { route, fromTok, toTok, fromChain, toChain, fromAddress, amountIn } = order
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
