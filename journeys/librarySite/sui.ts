/*
 * Drives a Sui wallet from the page and returns short results for a test to compare. Payments are
 * built once and then take one of two routes: pay lets the wallet sign and broadcasts through the
 * site's own client, while execute leaves both to the wallet and decodes the effects it returns.
 * Both connect first, because signing needs the wallet and its account.
 */
import { bcs } from '@mysten/sui/bcs'
import { SuiGraphQLClient } from '@mysten/sui/graphql'
import { Transaction } from '@mysten/sui/transactions'
import { fromBase64 } from '@mysten/sui/utils'
import { verifyPersonalMessageSignature } from '@mysten/sui/verify'
import { signAndExecuteTransaction, signTransaction } from '@mysten/wallet-standard'
import { connectWallet } from './wallets'

const client = new SuiGraphQLClient({ url: `${location.origin}/chain/sui`, network: 'mainnet' })
const chain = 'sui:mainnet'

const connect = () => connectWallet('sui:signTransaction')

/** Returns whether the wallet's signature is valid. */
export async function signMessage(text: string) {
  const { features, account } = await connect()
  const message = new TextEncoder().encode(text)
  const input = { message, account, chain }
  const { signature } = await features['sui:signPersonalMessage'].signPersonalMessage(input)
  // This call throws if the signature doesn't fit the message. The comparison below then catches a
  // valid signature from a different account.
  const key = await verifyPersonalMessageSignature(message, signature)
  return key.toSuiAddress() === account.address
}

function payment(to: string, mist: number) {
  const transaction = new Transaction()
  // Splitting the amount off the gas coin leaves the rest to cover the fee. A mist value of
  // 1_000_000_000 is 1 SUI.
  transaction.transferObjects([transaction.splitCoins(transaction.gas, [mist])], to)
  return transaction
}

/** The wallet signs, the site broadcasts. */
export async function pay(to: string, mist: number) {
  const { wallet, account } = await connect()
  const transaction = payment(to, mist)
  const { bytes, signature } = await signTransaction(wallet, { transaction, account, chain })
  // The signature covers exactly the bytes the wallet returned, so these are sent instead of
  // building the transaction again.
  const sent = { transaction: fromBase64(bytes), signatures: [signature] }
  return (await client.executeTransaction(sent)).$kind
}

/** The wallet signs and broadcasts, and the site reads the result from the effects. */
export async function execute(to: string, mist: number) {
  const { wallet, account } = await connect()
  const transaction = payment(to, mist)
  const result = await signAndExecuteTransaction(wallet, { transaction, account, chain })
  // Waits until the node knows the transaction, so a balance read afterwards can include it.
  await client.waitForTransaction({ digest: result.digest })
  // Effects arrive as base64 of a versioned BCS enum, where just one version is set.
  const { V1, V2 } = bcs.TransactionEffects.parse(fromBase64(result.effects))
  return (V1 ?? V2)?.status.$kind
}

export async function steal(thief: string) {
  const { wallet, account } = await connect()
  const transaction = new Transaction()
  // Moves the whole gas coin instead of a part split from it. The result is only a signature;
  // nothing here broadcasts it.
  transaction.transferObjects([transaction.gas], thief)
  return signTransaction(wallet, { transaction, account, chain })
}

export const balance = async (owner: string) =>
  Number((await client.getBalance({ owner })).balance.balance)
