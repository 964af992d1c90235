/*
 * Tests the local Sui chain through the GraphQL client of Sui's own library, from building and
 * signing a transaction to balances, status and history. The tests share one running service,
 * which the first of them restarts, and create new key pairs for themselves, so their balances
 * don't mix.
 */
import { SuiGraphQLClient } from '@mysten/sui/graphql'
import { Ed25519Keypair } from '@mysten/sui/keypairs/ed25519'
import { type ObjectRef, Transaction } from '@mysten/sui/transactions'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { USDC_SUI } from '../../../src/chains/stablecoins'
import { testChains, walletOf } from '../testService'

let chains: Awaited<ReturnType<typeof testChains>>
beforeAll(async () => {
  chains = await testChains()
})
afterAll(() => chains.end())

/**
 * Made anew for each use, so that it reads the current address of the service, also after a
 * restart has replaced `chains`.
 */
const client = () => new SuiGraphQLClient({ url: `${chains.url}/chain/sui`, network: 'mainnet' })

function person() {
  const key = new Ed25519Keypair()
  return { key, address: key.toSuiAddress() }
}
type Person = ReturnType<typeof person>

/**
 * Splits the amount off the gas coin. The build asks the node for the gas payment and budget, so
 * the sender needs funds by then.
 */
async function pay({ address }: Person, to: string, units: bigint) {
  const transaction = new Transaction()
  transaction.setSender(address)
  transaction.transferObjects([transaction.splitCoins(transaction.gas, [units])], to)
  return transaction.build({ client: client() })
}

async function send({ key }: Person, transaction: Uint8Array) {
  const { signature } = await key.signTransaction(transaction)
  const include = { effects: true } as const
  const { Transaction: done, FailedTransaction: failed } = await client().executeTransaction({
    transaction,
    signatures: [signature],
    include,
  })
  // A transaction that ran but failed comes back under another key. One that the node rejects
  // throws instead.
  return done ?? failed
}

test('coin and token transfers change both balances and survive a restart', async () => {
  const sender = person()
  const { address: recipient } = person()
  await chains.addStarterBalances(walletOf(sender.address))

  const coin = await send(sender, await pay(sender, recipient, 1_234_567_891n))
  expect(coin.status.success).toBe(true)
  const transfer = new Transaction()
  transfer.setSender(sender.address)
  const owned = { owner: sender.address, coinType: USDC_SUI }
  const [held] = (await client().listCoins(owned)).objects
  // USDC has 6 decimals, so this is 1.500001 of the 200 that the sender starts with, which leaves
  // 198.499999.
  const [usdc] = transfer.splitCoins(held?.objectId ?? '', [1_500_001n])
  transfer.transferObjects([usdc as never], recipient)
  const token = await send(sender, await transfer.build({ client: client() }))

  expect(await chains.status('SUI', coin.digest)).toEqual({ status: 'pending', confirmations: 0 })
  expect(await chains.amount(recipient, 'SUI', 'SUI')).toBe('0')
  // Both transfers are still unsettled here, so the restart must keep pending transactions as well
  // as balances.
  chains = await chains.restart()
  expect((await chains.settled('SUI', coin.digest)).status).toBe('confirmed')
  await chains.settled('SUI', token.digest)

  expect(await chains.amount(recipient, 'SUI', 'SUI')).toBe('1.234567891')
  expect(await chains.amount(recipient, 'SUI', 'USDC')).toBe('1.500001')
  expect(await chains.amount(sender.address, 'SUI', 'USDC')).toBe('198.499999')
  // Adds the net gas of both transactions to the SUI sent. The token transfer costs its sender SUI
  // too, but only for gas.
  const spent = [coin, token].reduce((sum, { effects }) => {
    const { computationCost, storageCost, storageRebate } = effects.gasUsed
    return sum + Number(computationCost) + Number(storageCost) - Number(storageRebate)
  }, 1_234_567_891)
  const { balance } = await client().getBalance({ owner: sender.address })
  expect(Number(balance.balance)).toBe(20_000_000_000 - spent)
  // The newest transfer comes first.
  expect(await chains.history(walletOf(recipient))).toMatchObject([
    { hash: token.digest, from: sender.address, to: recipient, symbol: 'USDC', amount: '1.500001' },
    { hash: coin.digest, from: sender.address, to: recipient, symbol: 'SUI' },
  ])
})

test('a coin created after a merge does not replace an existing one', async () => {
  const { address, key } = person()
  await chains.fund({ chain: 'SUI', address, amount: '9' })
  const transaction = new Transaction()
  transaction.setSender(address)
  const [first, kept] = transaction.splitCoins(transaction.gas, [1, 100_000_000])
  transaction.mergeCoins(transaction.gas, [first])
  // The merge has removed one new coin by now. If ids followed from the number of live coins, this
  // coin would get the id of `kept` and replace it.
  const [last] = transaction.splitCoins(transaction.gas, [2])
  transaction.transferObjects([kept, last], address)
  await send({ address, key }, await transaction.build({ client: client() }))
  const { balance } = await client().getBalance({ owner: address })
  // Without the 100,000,000 units of `kept`, less than 8,900,000,000 would be left. The gas is far
  // smaller than the margin of 50,000,000.
  expect(Number(balance.balance)).toBeGreaterThan(8_950_000_000)
})

test('rejected transactions change no balance', async () => {
  const sender = person()
  const stranger = person()
  const { address: recipient } = person()
  await chains.fund({ chain: 'SUI', address: sender.address, amount: '1' })
  await chains.fund({ chain: 'SUI', address: stranger.address, amount: '1' })
  const good = await pay(sender, recipient, 600_000_000n)
  // Built before the first payment is sent, so both name the same version of the sender's coin,
  // and only one of them can be executed.
  const second = await pay(sender, recipient, 5n)
  /** Builds a transaction with this gas coin, without asking the node. */
  function buildOffline({ address }: Person, coin: ObjectRef, units?: number) {
    const transaction = new Transaction()
    transaction.setSender(address)
    transaction.setGasPrice(750)
    transaction.setGasBudget(10_000_000)
    transaction.setGasPayment([coin])
    const { gas } = transaction
    // Without an amount, the whole gas coin goes to the recipient.
    transaction.transferObjects([units ? transaction.splitCoins(gas, [units]) : gas], recipient)
    return transaction.build()
  }
  const coinOf = async (owner: Person) =>
    (await client().listCoins({ owner: owner.address })).objects[0] as ObjectRef
  const strangersCoin = await coinOf(stranger)
  const theft = await buildOffline(sender, strangersCoin)
  // Keeps a real version and digest, so that only the unknown id can be the reason for the
  // rejection.
  const otherChain = await buildOffline(sender, {
    ...strangersCoin,
    objectId: `0x${'ab'.repeat(32)}`,
  })

  await expect(send(stranger, good), 'by a stranger').rejects.toThrow(/signature/i)
  await expect(send(sender, theft), "a stranger's coin").rejects.toThrow(/owned by/)
  await expect(send(sender, otherChain)).rejects.toThrow(/does not exist/)
  // A valid signature by the right person, but for the other transaction.
  const { signature } = await sender.key.signTransaction(good)
  await expect(
    client().executeTransaction({ transaction: second, signatures: [signature] }),
  ).rejects.toThrow(/signature/i)

  const { digest } = await send(sender, good)
  expect((await send(sender, good)).digest).toBe(digest) // sent twice, executed once
  await expect(send(sender, second), 'a coin that has changed').rejects.toThrow(/not available/)
  // After the first payment less than 400,000,000 units are left, so the split of 600,000,000
  // fails. Unlike the rejected ones, this transaction is executed: it has a digest, settles as
  // failed and costs gas.
  const tooMuch = await send(sender, await buildOffline(sender, await coinOf(sender), 600_000_000))
  expect(tooMuch.status.error?.message).toMatch(/InsufficientCoinBalance/)
  expect((await chains.settled('SUI', tooMuch.digest)).status).toBe('failed')
  // Only the first payment has arrived, once, although it was sent twice.
  expect(await chains.amount(recipient, 'SUI', 'SUI')).toBe('0.6')
  expect(await chains.amount(stranger.address, 'SUI', 'SUI')).toBe('1')
})
