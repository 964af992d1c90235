import { UNFORESEEN } from '../../../workers/chains/foreseen'
import type { SessionUser, WalletRecord } from '../../account/session'
import type { RedpacketClaim, RedpacketPayInstruction } from '../../api/redpacket'
import { addressOn } from '../../chains/addressOn'
import { callContract } from '../../wallet/fees/callContract'
import { estimateFee } from '../../wallet/fees/estimateFee'
import { freeFee } from '../../wallet/fees/freeFee'
import { sendTransfer } from '../../wallet/send/sendTransfer'
import { walletRef } from '../../wallet/send/walletRef'
import { formatUnitsStr } from './amounts'

export type Signer = { user: SessionUser; wallet: WalletRecord }

/** The wallet cannot sign what is asked of it. */
export class RpSignError extends Error {
  override name = 'RpSignError'
  constructor(
    readonly key: string,
    message = key,
  ) {
    super(message)
  }
}

/** Free help with the network fee, for a wallet that holds tokens and no coin. */
export async function freeHelp(chain: string, token?: string) {
  const fee = token ? await estimateFee(chain, false, { contract: token }) : null
  return fee ? freeFee(chain, fee.amount) : undefined
}

/** Pays for a new red packet. The same order is paid once, however often it is asked for. */
export async function sendToVault(
  { user, wallet }: Signer,
  pay: RedpacketPayInstruction,
  order: string,
): Promise<{ txHash: string; from: string }> {
  const { chain, symbol, to, decimals, token = '' } = pay
  const from = addressOn(wallet, chain)
  if (!from) throw new RpSignError('noWallet')

  const amount = formatUnitsStr(pay.amount, decimals)
  const { hash } = await sendTransfer(
    {
      userId: user.id,
      wallet,
      asset: { chain, symbol, tokenAddress: token, decimals },
      to,
      amount,
      from,
      order,
      sponsorship: await freeHelp(chain, token),
    },
    () => {},
  )
  return { txHash: hash, from }
}

type Call = NonNullable<RedpacketClaim['voucher']>['call']

// claim(uint256 voucher, address token, address to, uint256 amount, …)
const CLAIM = 'fda0966e'
const word = (value: string | bigint) =>
  BigInt(value || 0)
    .toString(16)
    .padStart(64, '0')

/** Whether a call says by itself that it brings this, and gives nothing. */
function isPlainClaim({ data, value }: Call, token: string, to: string, amount: string): boolean {
  const [selector, terms] = [data.slice(2, 10), data.slice(74, 266)]
  const wanted = [token, to, amount].map(word).join('')
  return selector === CLAIM && terms.toLowerCase() === wanted && !Number(value)
}

/**
 * Sends the call of a withdrawal's voucher. It may only bring the balance: whatever else the call
 * does, the wallet does not sign it.
 */
export function sendClaim(
  { user, wallet }: Signer,
  { chain, token = '', amount }: { chain: string; token?: string; amount: string },
  call: Call,
): Promise<{ txHash: string }> {
  const from = addressOn(wallet, chain)
  const { to, data, value } = call
  return callContract({
    chain,
    from,
    to,
    data,
    value: value || '0',
    userId: user.id,
    wallet: walletRef(wallet),
    terms: {
      pays: [],
      gets: [{ units: amount, token: token || undefined }],
      // Some nodes cannot try it out.
      risks: isPlainClaim(call, token, from, amount) ? [UNFORESEEN] : [],
    },
  })
}
