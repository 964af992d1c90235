import {
  AccountRole,
  address,
  getBase64EncodedWireTransaction,
  type Instruction,
  isAddress,
  type SignatureBytes,
} from '@solana/kit'
import { formatUnits } from 'viem'
import { MEMO_PROGRAM } from '../../../workers/chains/solanaPrograms'
import { callNode } from '../../chains/askNode'
import { tokenAccountOf, transferOf, unsignedTransaction } from '../../chains/solana/transfer'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { otherPurse, TREASURY } from '../../payouts/purse'
import { contractOf, depositAddress, type Order } from './order'

/** What an account must hold to stay alive, in lamports. */
export const LEAST_DEPOSIT = 890_880n

/** Pays for the accounts that tokens need, and for what is bought on this chain. */
const helper = otherPurse(TREASURY)
const helperAddress = helper.addresses.SOL ?? ''

/** Whether somebody could get a token without an account being opened, which costs money. */
export async function hasAccountFor(service: Service, owner: string, mint: string) {
  if (!isAddress(owner)) return false
  const place = await tokenAccountOf(owner, address(mint))
  const found = await callNode<{ value: object | null }>(service, 'sol', 'getAccountInfo', [place])
  return found.value !== null
}

/**
 * A transaction that the seller still has to sign. What was bought on this chain comes with it; else it
 * moves the sold coins to the order's account, and says where it brings the bought ones.
 */
export async function solanaSale(service: Service, order: Order): Promise<string> {
  const { seller, recipient, sold, soldUnits, bought, boughtUnits, hasAccount } = order
  // It signs below, and would sell its own.
  if (seller === helperAddress) throw new ServiceError(400, '请求参数有误', 'BAD_SELLER')
  const isAtOnce = bought.chain === 'SOL'
  const fund = (amount: string, token?: string) =>
    service.chains.fund({ chain: 'SOL', address: helperAddress, amount, token })
  const transfer = (
    { address, decimals }: Order['sold'],
    from: string,
    to: string,
    units: bigint,
    helper = helperAddress,
  ) =>
    transferOf({
      from,
      to,
      units,
      token: address === 'NATIVE' ? undefined : { address, decimals },
      helper,
    })

  const to = isAtOnce ? helperAddress : depositAddress(order)
  const instructions: Instruction[] = await transfer(sold, seller, to, soldUnits)
  await fund('0.01')
  if (isAtOnce) {
    await fund(formatUnits(boughtUnits, bought.decimals), contractOf(bought) || undefined)
    // Whoever closed the account since its price was reckoned pays for another one.
    const opener = hasAccount ? seller : helperAddress
    instructions.push(...(await transfer(bought, helperAddress, recipient, boughtUnits, opener)))
  } else {
    instructions.push({
      programAddress: address(MEMO_PROGRAM),
      accounts: [{ address: address(helperAddress), role: AccountRole.READONLY_SIGNER }],
      data: new TextEncoder().encode(
        [bought.chain, recipient, contractOf(bought), boughtUnits].join(' '),
      ),
    })
  }
  const transaction = await unsignedTransaction(service, seller, instructions)
  const signature = await helper.eddsa('SOL', Uint8Array.from(transaction.messageBytes))
  return getBase64EncodedWireTransaction({
    ...transaction,
    signatures: { ...transaction.signatures, [helperAddress]: signature as SignatureBytes },
  })
}
