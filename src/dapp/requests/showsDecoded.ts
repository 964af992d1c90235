import type { BalanceChange } from '../../wallet/simulateBalanceChanges'
import { type EvmTxView, TRANSFER } from './evmTransaction'

type View = Pick<EvmTxView, 'amountKind' | 'amountText' | 'tokenAddr' | 'tx'>

/**
 * Whether a simulation shows what the call data give away. A contract can notice that it is only tried
 * out, and pay everything back.
 */
export function showsDecoded(
  { amountKind, amountText = '', tokenAddr, tx }: View,
  changes: BalanceChange[],
): boolean {
  // The first number of any other call is a mere guess.
  if (amountKind === 'spend' && !tx.data.startsWith(TRANSFER)) return true
  const dir = amountKind === 'approve' ? 'approve' : 'out'
  const decoded = Number.parseFloat(amountText.replace('<', ''))
  return changes.some(
    (change) =>
      change.dir === dir &&
      change.contract?.toLowerCase() === tokenAddr?.toLowerCase() &&
      !(Number(change.amount) < decoded),
  )
}
