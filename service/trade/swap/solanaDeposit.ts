import { getBase64EncodedWireTransaction, type SignatureBytes } from '@solana/kit'
import { transferOf, unsignedTransaction } from '../../chains/solana/transfer'
import type { Service } from '../../context'
import { otherPurse, TREASURY } from '../../payouts/purse'
import { contractOf, depositAddress, type Order } from './order'

/** What an account must hold to stay alive, in lamports. */
export const LEAST_DEPOSIT = 890_880n

/** Pays for the account that a token needs. */
const helper = otherPurse(TREASURY)
const helperAddress = helper.addresses.SOL ?? ''

/** A transaction that the seller still has to sign: it moves the sold coins to the order's account. */
export async function solanaDeposit(service: Service, order: Order): Promise<string> {
  const { id, seller, sold, soldUnits } = order
  const token = contractOf(sold) ? sold : undefined
  if (token) await service.chains.fund({ chain: 'SOL', address: helperAddress, amount: '0.01' })
  const transaction = await unsignedTransaction(
    service,
    seller,
    await transferOf({
      from: seller,
      to: depositAddress('SOL', id),
      units: soldUnits,
      token,
      helper: helperAddress,
    }),
  )
  if (!token) return getBase64EncodedWireTransaction(transaction)
  const signature = await helper.eddsa('SOL', Uint8Array.from(transaction.messageBytes))
  return getBase64EncodedWireTransaction({
    ...transaction,
    signatures: { ...transaction.signatures, [helperAddress]: signature as SignatureBytes },
  })
}
