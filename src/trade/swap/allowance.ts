import { Swap } from '../../api/wallet'
import { chainCan } from '../../chains/chainTable'
import { wait } from '../../platform/durations'
import { type Call, callContract } from '../../wallet/fees/callContract'
import { padUint } from '../../wallet/padUint'

/** This token rejects a new allowance while the old one isn't 0. */
const ETHEREUM_USDT = '0xdac17f958d2ee523a2206206994597c13d831ec7'

const ALLOWANCE_POLL_MS = 5000
const ALLOWANCE_POLLS = 12
const BLIND_WAIT_MS = 20_000

/** Encodes a call of `approve(address,uint256)`. */
export const erc20ApproveData = (spender: string, amount: bigint | string) =>
  `0x095ea7b3${padUint(spender)}${padUint(amount)}`

type Allowance = {
  token: string
  spender: string
  needed: bigint
  /** The displayed fee of the approval in the chain's coin. Estimated if missing. */
  fee?: number
}

/**
 * Approves exactly the amount that `call` needs, and waits until the approval is confirmed. Returns whether the
 * user was asked, which also confirms the call.
 */
export async function ensureAllowance(
  { token, spender, needed, fee }: Allowance,
  call: Call,
  report: (text: string) => void,
): Promise<boolean> {
  const { chain, from, userId, wallet } = call
  const canAsk = chainCan(chain, 'allowance')
  /** Undefined if unknown. An unnecessary approval does no harm. */
  const allowed = async () => {
    if (!canAsk) return undefined
    try {
      const { allowance } = await Swap.allowance({ chain, token, owner: from, spender })
      return allowance === undefined ? undefined : BigInt(allowance)
    } catch {
      return undefined
    }
  }
  const approval = (units: bigint, next: Call): Call => ({
    chain,
    from,
    to: token,
    data: erc20ApproveData(spender, units),
    value: '0',
    terms: { pays: [], allows: [{ token, spender, units: String(units) }] },
    fee,
    userId,
    wallet,
    next,
  })
  async function approve(approving: Call, isThere: (allowance: bigint) => boolean) {
    report('授权额度不足,请确认授权(Face ID)…')
    await callContract(approving)
    report('授权已广播,等待上链(约 30s)…')
    if (!canAsk) return wait(BLIND_WAIT_MS)
    for (let poll = 0; poll < ALLOWANCE_POLLS; poll++) {
      await wait(ALLOWANCE_POLL_MS)
      const allowance = await allowed()
      if (allowance !== undefined && isThere(allowance)) return
    }
    // The swap would fail on chain, and still cost its fee.
    throw new Error('代币授权没完成,请重试')
  }

  const rest = (await allowed()) ?? 0n
  if (rest >= needed) return false
  const enough = approval(needed, call)
  if (rest && token.toLowerCase() === ETHEREUM_USDT) {
    await approve(approval(0n, enough), (units) => units === 0n)
  }
  await approve(enough, (units) => units >= needed)
  return true
}
