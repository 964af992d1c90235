import { SuiJsonRpcClient } from '@mysten/sui/jsonRpc'
import { Ed25519Keypair } from '@mysten/sui/keypairs/ed25519'
import { Transaction } from '@mysten/sui/transactions'
import { toBase64 } from '@mysten/sui/utils'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { USDC_SUI } from '../../../src/chains/dollars'
import { testChains, walletOf } from '../testService'

let chains: Awaited<ReturnType<typeof testChains>>
beforeAll(async () => {
  chains = await testChains()
})
afterAll(() => chains.end())

const client = () => new SuiJsonRpcClient({ url: `${chains.url}/chain/sui`, network: 'mainnet' })

function person() {
  const key = new Ed25519Keypair()
  return { key, address: key.toSuiAddress() }
}
type Person = ReturnType<typeof person>

async function pay({ address }: Person, to: string, units: bigint) {
  const transaction = new Transaction()
  transaction.setSender(address)
  transaction.transferObjects([transaction.splitCoins(transaction.gas, [units])], to)
  return transaction.build({ client: client() })
}

async function send({ key }: Person, transactionBlock: Uint8Array) {
  const { signature } = await key.signTransaction(transactionBlock)
  const options = { showEffects: true }
  return client().executeTransactionBlock({ transactionBlock, signature, options })
}

test('coin and token transfers confirm, change both sides and survive a restart', async () => {
  const sender = person()
  const { address: recipient } = person()
  await chains.welcome(walletOf(sender.address))

  const coin = await send(sender, await pay(sender, recipient, 1_234_567_891n))
  expect(coin.effects?.status.status).toBe('success')
  const transfer = new Transaction()
  transfer.setSender(sender.address)
  const { data } = await client().getCoins({ owner: sender.address, coinType: USDC_SUI })
  const [usdc] = transfer.splitCoins(data[0]?.coinObjectId ?? '', [1_500_001n])
  transfer.transferObjects([usdc as never], recipient)
  const token = await send(sender, await transfer.build({ client: client() }))

  expect(await chains.status('SUI', coin.digest)).toEqual({ status: 'pending', confirmations: 0 })
  expect(await chains.amount(recipient, 'SUI', 'SUI')).toBe('0')
  chains = await chains.restart()
  expect((await chains.settled('SUI', coin.digest)).status).toBe('confirmed')
  await chains.settled('SUI', token.digest)

  expect(await chains.amount(recipient, 'SUI', 'SUI')).toBe('1.234567891')
  expect(await chains.amount(recipient, 'SUI', 'USDC')).toBe('1.500001')
  expect(await chains.amount(sender.address, 'SUI', 'USDC')).toBe('198.499999')
  const spent = [coin, token].reduce((sum, { effects }) => {
    const { computationCost, storageCost, storageRebate } = effects?.gasUsed ?? ({} as never)
    return sum + Number(computationCost) + Number(storageCost) - Number(storageRebate)
  }, 1_234_567_891)
  const { totalBalance } = await client().getBalance({ owner: sender.address })
  expect(Number(totalBalance)).toBe(20_000_000_000 - spent)
  expect(await chains.history(walletOf(recipient))).toMatchObject([
    { hash: token.digest, from: sender.address, to: recipient, symbol: 'USDC', amount: '1.500001' },
    { hash: coin.digest, from: sender.address, to: recipient, symbol: 'SUI' },
  ])
})

test('what the chain does not accept changes nothing', async () => {
  const sender = person()
  const stranger = person()
  const { address: recipient } = person()
  await chains.fund({ chain: 'SUI', address: sender.address, amount: '1' })
  await chains.fund({ chain: 'SUI', address: stranger.address, amount: '1' })
  const good = await pay(sender, recipient, 600_000_000n)
  const second = await pay(sender, recipient, 5n)
  const theirs = await client().getCoins({ owner: stranger.address })
  const [coin] = theirs.data
  const theft = new Transaction()
  theft.setSender(sender.address)
  theft.setGasPrice(750)
  theft.setGasBudget(10_000_000)
  const reference = { objectId: coin?.coinObjectId ?? '', version: 1, digest: coin?.digest ?? '' }
  theft.setGasPayment([reference])
  theft.transferObjects([theft.gas], recipient)
  const elsewhere = new Transaction()
  elsewhere.setSender(sender.address)
  elsewhere.setGasPrice(750)
  elsewhere.setGasBudget(10_000_000)
  elsewhere.setGasPayment([{ ...reference, objectId: `0x${'ab'.repeat(32)}` }])
  elsewhere.transferObjects([elsewhere.gas], recipient)

  await expect(send(stranger, good), 'by a stranger').rejects.toThrow(/signature/i)
  await expect(send(sender, await theft.build()), "a stranger's coin").rejects.toThrow(/owned by/)
  await expect(send(sender, await elsewhere.build())).rejects.toThrow(/does not exist/)
  const { signature } = await sender.key.signTransaction(good)
  const altered = toBase64(good).replace(/.{4}$/, 'AAAA')
  await expect(
    client().executeTransactionBlock({ transactionBlock: altered, signature }),
  ).rejects.toThrow()

  const { digest } = await send(sender, good)
  expect((await send(sender, good)).digest).toBe(digest) // sent twice, done once
  await expect(send(sender, second), 'a coin that has changed').rejects.toThrow(/not available/)
  const tooMuch = await send(sender, await pay(sender, recipient, 600_000_000n))
  expect(tooMuch.effects?.status.error).toMatch(/InsufficientCoinBalance/)
  expect((await chains.settled('SUI', tooMuch.digest)).status).toBe('failed')
  expect(await chains.amount(recipient, 'SUI', 'SUI')).toBe('0.6')
  expect(await chains.amount(stranger.address, 'SUI', 'SUI')).toBe('1')
})
