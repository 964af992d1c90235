import type { SwapBuild } from '../../api/wallet'
import { chainRecord } from '../../chains/chainTable'
import { decimalText, toBaseUnits } from '../../format/amounts'
import type { SwapOrder } from './engine'
import { isNative } from './tokens'

/** Which word after the method says how much it moves. */
const MOVES = new Map([
  ['a9059cbb', 1], // transfer
  ['23b872dd', 2], // transferFrom
])

/** Called by their owner, these give tokens away or let others take them. */
const GIVES = [
  '095ea7b3', // approve
  '39509351', // increaseAllowance
  'd73dd623', // increaseApproval
  '87517c45', // approve, for a while and through a shared contract
  'a22cb465', // setApprovalForAll
  '42842e0e', // safeTransferFrom
  'b88d4fde', // safeTransferFrom, with data
  'f242432a', // safeTransferFrom, of one kind among many
  '2eb2c2d6', // safeBatchTransferFrom
  'b460af94', // withdraw from a vault
  'ba087652', // redeem from a vault
]

/** What a bridge or router may ask for itself, in the chain's coin: ten times the usual. */
function highestExtra(chain: string): bigint {
  const usual = decimalText(chainRecord(chain)?.bridgeReserve) ?? '0'
  return toBaseUnits(usual, chain === 'TRX' ? 6 : 18) * 10n
}

/** Whether a call goes past the allowance and spends what the wallet itself may spend. */
function movesOther({ fromTok, fromAddress }: SwapOrder, built: SwapBuild, paid: bigint) {
  const { to = '', routerAddress = to } = built
  const data = (built.data ?? '').replace(/^0x/i, '').toLowerCase()
  const method = data.slice(0, 8)
  const place = MOVES.get(method)
  if (place === undefined) return GIVES.includes(method)
  // Whoever has an allowance beside it would be paid twice.
  const isPaidOnce = [to, fromAddress].some((one) => isSame(one, routerAddress))
  const start = 8 + 64 * place
  const units = BigInt(`0x${data.slice(start, start + 64) || 'f'.repeat(64)}`)
  return !isSame(to, fromTok.address) || !isPaidOnce || units > paid
}

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

/** Whether a transaction would take more than was typed. Units are base units. */
export function takesMore(order: SwapOrder, built: SwapBuild, typed: string): boolean {
  const { fromTok, fromChain, toChain } = order
  const paid = BigInt(typed)
  // A swap of coins on one chain has nothing to ask for beside them.
  const isPlain = isNative(fromTok) && fromChain === toChain
  const mostCoins = (isNative(fromTok) ? paid : 0n) + (isPlain ? 0n : highestExtra(fromChain))
  return (
    BigInt(built.amountIn || 0) > paid ||
    BigInt(built.value || 0) > mostCoins ||
    movesOther(order, built, paid)
  )
}
