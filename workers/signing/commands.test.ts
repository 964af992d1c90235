import { SuiJsonRpcClient } from '@mysten/sui/jsonRpc'
import { Transaction } from '@mysten/sui/transactions'
import { fromBase64 } from '@mysten/sui/utils'
import { verifyPersonalMessageSignature, verifyTransactionSignature } from '@mysten/sui/verify'
import {
  formatEther,
  formatUnits,
  parseEther,
  parseGwei,
  parseUnits,
  recoverMessageAddress,
  recoverTypedDataAddress,
} from 'viem'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { evmChains, SOLANA_USDC, SUI_USDC, TRON_USDT } from '../../service/chains/catalogue'
import { testChains } from '../../service/chains/testService'
import { startRun } from '../host'
import { keysOfPhrase } from '../privatekey/derive'
import { keySigner } from '../privatekey/keySigner'
import { signingCommands } from './commands'

type Addresses = Record<'EVM' | 'TRX' | 'SOL' | 'BTC' | 'BTC_TR' | 'SUI', string>
const keys = keysOfPhrase(`${'test '.repeat(11)}junk`)
const signer = keySigner(keys)
const own = signer.addresses as Addresses
const friend = keySigner(keysOfPhrase(`${'abandon '.repeat(11)}about`)).addresses as Addresses

const authenticate = vi.fn(async (_reason: string) => 'ok')
Object.assign(globalThis, { __VX_NATIVE_BIOMETRIC__: { authenticate } })

let chains: Awaited<ReturnType<typeof testChains>>
let commands: ReturnType<typeof signingCommands>
beforeAll(async () => {
  chains = await testChains()
  const at = (path: string) => `${chains.url}/chain/${path}`
  commands = signingCommands(async () => signer, {
    nodes: {
      evm: (chain) => at(`evm/${chain}`),
      tron: at('tron'),
      solana: at('sol'),
      sui: at('sui'),
      bitcoin: at('btc'),
    },
  })
  await chains.fund({ chain: 'ETH', address: own.EVM, amount: '1' })
})
afterAll(() => chains.end())
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const wallet = { userId: 1, wallet: { id: 7 } }
const USDC = evmChains.ETH?.tokens[1]?.address ?? ''

function pay(
  chain: string,
  token: string,
  to: string,
  amount: string,
  tokenAddress?: string,
  fromAddress?: string,
) {
  return commands.send(
    { ...wallet, chain, token, to, amount, tokenAddress, fromAddress },
    startRun('send'),
  )
}

test('an EVM payment arrives to the last wei', async () => {
  const { txHash } = await pay('ETH', 'ETH', friend.EVM, '0.123456789012345678')
  expect(await chains.settled('ETH', txHash)).toMatchObject({ status: 'confirmed' })
  expect(await chains.amount(friend.EVM, 'ETH', 'ETH')).toBe('0.123456789012345678')
})

test('an EVM token is paid in its own decimals, whatever the app believes', async () => {
  await chains.fund({ chain: 'ETH', address: own.EVM, token: 'USDC', amount: '3' })
  const { txHash } = await pay('ETH', 'USDC', friend.EVM.toLowerCase(), '2.5000019', USDC)
  await chains.settled('ETH', txHash)
  expect(await chains.amount(friend.EVM, 'ETH', 'USDC')).toBe('2.500001')
})

test('nothing is sent that the user did not mean, or cannot pay', async () => {
  const before = await chains.amount(own.EVM, 'ETH', 'ETH')
  const wrongLetter = friend.EVM.replace('E', 'e')
  // Without its contract a token would go out as the same number of coins.
  await expect(pay('ETH', 'USDC', friend.EVM, '0.1')).rejects.toThrow()
  await expect(pay('ETH', 'ETH', wrongLetter, '0.1')).rejects.toThrow('收款地址有误')
  await expect(pay('ETH', 'ETH', friend.EVM, '5')).rejects.toThrow('余额不足')
  await expect(pay('ETH', 'USDC', friend.EVM, '3', USDC)).rejects.toThrow('余额不足')
  await expect(pay('BSC', 'BNB', friend.EVM, '0.1')).rejects.toThrow('余额不足')
  expect(await chains.amount(own.EVM, 'ETH', 'ETH')).toBe(before)
})

test('without the owner, or too late, no key is touched', async () => {
  const sign = vi.spyOn(signer, 'ecdsa')
  authenticate.mockRejectedValueOnce(new Error('user_cancel'))
  await expect(pay('ETH', 'ETH', friend.EVM, '0.1')).rejects.toThrow('BIOMETRIC user_cancel')

  vi.useFakeTimers({ toFake: ['Date'] })
  authenticate.mockImplementationOnce(async () => {
    vi.setSystemTime(Date.now() + 180_000)
    return 'ok'
  })
  await expect(pay('ETH', 'ETH', friend.EVM, '0.1')).rejects.toThrow('等待太久')
  expect(sign).not.toHaveBeenCalled()
})

test('a payment whose answer got lost counts as sent', async () => {
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const response = await reach(url, init)
    if (String(init?.body).includes('eth_sendRawTransaction')) throw new Error('cut off')
    return response
  })
  const { txHash } = await pay('ETH', 'ETH', friend.EVM, '0.01')
  expect(await chains.settled('ETH', txHash)).toMatchObject({ status: 'confirmed' })
})

test('EVM signatures name the wallet', async () => {
  const run = startRun('personalSign')
  const text = await commands.personalSign({ ...wallet, chain: 'ETH', message: 'Hi 你好' }, run)
  expect(await recoverMessageAddress({ message: 'Hi 你好', ...text })).toBe(own.EVM)

  const raw = '0x0102ff'
  const bytes = await commands.personalSign({ ...wallet, chain: 'ETH', message: raw }, run)
  expect(await recoverMessageAddress({ message: { raw }, ...bytes })).toBe(own.EVM)

  const typedData = {
    domain: { name: 'Exchange', chainId: 42161 },
    types: { Withdrawal: [{ name: 'amount', type: 'uint256' }] },
    primaryType: 'Withdrawal',
    message: { amount: '340282366920938463463374607431768211456' },
  } as const
  const typed = await commands.signTypedData(
    { ...wallet, typedData: JSON.stringify(typedData) },
    run,
  )
  const signed = { ...typedData, message: { amount: 2n ** 128n } }
  expect(await recoverTypedDataAddress({ ...signed, ...typed })).toBe(own.EVM)
})

test('a whole EVM balance can be paid out, less the fee the app shows', async () => {
  const held = parseEther(await chains.amount(own.EVM, 'ETH', 'ETH'))
  const fee = ((parseGwei('5') * 125n) / 100n + parseGwei('1')) * 21_000n
  const { txHash } = await pay('ETH', 'ETH', friend.EVM, formatEther(held - fee))
  expect(await chains.settled('ETH', txHash)).toMatchObject({ status: 'confirmed' })
})

test('Solana coins and tokens arrive, also where no token account was', async () => {
  await chains.fund({ chain: 'SOL', address: own.SOL, amount: '1' })
  await chains.fund({ chain: 'SOL', address: own.SOL, token: 'USDC', amount: '3' })
  const token = await pay('SOL', 'USDC', friend.SOL, '2.5000019', SOLANA_USDC)
  await chains.settled('SOL', token.txHash)
  expect(await chains.amount(friend.SOL, 'SOL', 'USDC')).toBe('2.500001')

  const coin = await pay('SOL', 'SOL', friend.SOL, '0.123456789')
  await chains.settled('SOL', coin.txHash)
  expect(await chains.amount(friend.SOL, 'SOL', 'SOL')).toBe('0.123456789')

  // All but the fee that the app reserves, of which a part is then left over.
  const held = parseUnits(await chains.amount(own.SOL, 'SOL', 'SOL'), 9)
  const rest = await pay('SOL', 'SOL', friend.SOL, formatUnits(held - 5_200n, 9))
  expect(await chains.settled('SOL', rest.txHash)).toMatchObject({ status: 'confirmed' })
  expect(await chains.amount(own.SOL, 'SOL', 'SOL')).toBe('0')
})

test.each(['p2wpkh', 'p2tr', 'p2sh', 'p2pkh'])('bitcoin leaves a %s address', async (subtype) => {
  const address = keys.find((key) => key.subtype === subtype)?.address ?? ''
  const chain = subtype === 'p2tr' ? 'BTC_TR' : 'BTC'
  await chains.fund({ chain, address, amount: '0.001' })
  await chains.fund({ chain, address, amount: '0.002' })
  const { txHash } = await pay(chain, 'BTC', friend.BTC, '0.0025', undefined, address)
  expect(await chains.settled(chain, txHash)).toMatchObject({ status: 'confirmed' })
  const rest = Number(await chains.amount(address, chain, 'BTC'))
  expect(rest).toBeGreaterThan(0.00045)
  expect(rest).toBeLessThan(0.0005)
})

test('TRX and a Tron token arrive', async () => {
  await chains.fund({ chain: 'TRX', address: own.TRX, amount: '100' })
  await chains.fund({ chain: 'TRX', address: own.TRX, token: 'USDT', amount: '3' })
  const coin = await pay('TRX', 'TRX', friend.TRX, '1.2345678')
  await chains.settled('TRX', coin.txHash)
  expect(await chains.amount(friend.TRX, 'TRX', 'TRX')).toBe('1.234567')
  const token = await pay('TRX', 'USDT', friend.TRX, '2.5', TRON_USDT)
  expect(await chains.settled('TRX', token.txHash)).toMatchObject({ status: 'confirmed' })
  expect(await chains.amount(friend.TRX, 'TRX', 'USDT')).toBe('2.5')
})

test('SUI and a Sui token arrive', async () => {
  await chains.fund({ chain: 'SUI', address: own.SUI, amount: '1' })
  await chains.fund({ chain: 'SUI', address: own.SUI, amount: '1' })
  await chains.fund({ chain: 'SUI', address: own.SUI, token: 'USDC', amount: '1' })
  await chains.fund({ chain: 'SUI', address: own.SUI, token: 'USDC', amount: '2' })
  const coin = await pay('SUI', 'SUI', friend.SUI, '1.2345678901')
  await chains.settled('SUI', coin.txHash)
  expect(await chains.amount(friend.SUI, 'SUI', 'SUI')).toBe('1.23456789')
  const token = await pay('SUI', 'USDC', friend.SUI, '2.5', SUI_USDC)
  expect(await chains.settled('SUI', token.txHash)).toMatchObject({ status: 'confirmed' })
  expect(await chains.amount(friend.SUI, 'SUI', 'USDC')).toBe('2.5')
})

test('a Sui page gets its plan completed, signed and run; an object is given away', async () => {
  await chains.fund({ chain: 'SUI', address: own.SUI, amount: '1' })
  const before = Number(await chains.amount(friend.SUI, 'SUI', 'SUI'))
  const plan = new Transaction()
  plan.transferObjects([plan.splitCoins(plan.gas, [500_000_000])], friend.SUI)
  const transaction = btoa(await plan.toJSON())
  const page = { userId: 1, walletId: 7, transaction }
  const signed = await commands.suiSignTransaction({ ...page, send: false }, startRun('send'))
  if (!('signature' in signed)) throw new Error('no signature')
  const bytes = fromBase64(signed.transactionBlockBytes)
  const key = await verifyTransactionSignature(bytes, signed.signature)
  expect(key.toSuiAddress()).toBe(own.SUI)

  const sent = await commands.suiSignTransaction({ ...page, send: true }, startRun('send'))
  await chains.settled('SUI', 'digest' in sent ? sent.digest : '')
  expect(await chains.amount(friend.SUI, 'SUI', 'SUI')).toBe(String(before + 0.5))

  await chains.fund({ chain: 'SUI', address: own.SUI, token: 'USDC', amount: '7' })
  const client = new SuiJsonRpcClient({ url: `${chains.url}/chain/sui`, network: 'mainnet' })
  const { data } = await client.getCoins({ owner: own.SUI, coinType: SUI_USDC })
  const coin = data.find(({ balance }) => balance === '7000000')
  const gift = { userId: 1, walletId: 7, toAddress: friend.SUI, objectId: coin?.coinObjectId ?? '' }
  const { digest } = await commands.sendSuiNft(gift, startRun('send'))
  await chains.settled('SUI', digest)
  const held = await client.getCoins({ owner: friend.SUI, coinType: SUI_USDC })
  expect(held.data.map(({ coinObjectId }) => coinObjectId)).toContain(coin?.coinObjectId)

  const message = btoa('Sign in')
  const text = await commands.suiSignMessage({ userId: 1, walletId: 7, message }, startRun('send'))
  const signer = await verifyPersonalMessageSignature(fromBase64(text.bytes), text.signature)
  expect(signer.toSuiAddress()).toBe(own.SUI)
})
