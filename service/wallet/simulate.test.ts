/*
 * Runs transactions through the simulation route of a real test service and compares the changes
 * it reports. The service is started once and shared, so both tests use the wallet added before
 * them. The table covers a coin transfer, a token transfer, an unlimited allowance and a transfer
 * that fails. The last test first puts a contract on the chain, then simulates a call to it.
 */
import { createWalletClient, encodeFunctionData, erc20Abi, parseEther, parseUnits } from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startService, type TestService } from '../testClient'
import { evmReader, evmTransport } from './evmReader'

const USDT = '0xdAC17F958D2ee523a2206206994597C13D831ec7'
const OWN = '0x1111111111111111111111111111111111111111'
const OTHER = '0x2222222222222222222222222222222222222222'

let running: TestService
beforeAll(async () => {
  running = await startService()
  const { token } = running.signIn('ann@example.test')
  await running.addWallet(token, [{ family: 'EVM', address: OWN }])
})
afterAll(() => running.end())

/**
 * The amount is scaled to 6 decimals, so "1.5" is encoded as 1500000 and must come back as "1.5".
 */
const transfer = (amount: string) =>
  encodeFunctionData({
    abi: erc20Abi,
    functionName: 'transfer',
    args: [OTHER, parseUnits(amount, 6)],
  })
/**
 * The largest 256-bit number. The route shows amounts from 2 ** 128 upwards as "∞".
 */
const approveAll = encodeFunctionData({
  abi: erc20Abi,
  functionName: 'approve',
  args: [OTHER, 2n ** 256n - 1n],
})

test.each<[string, object, object]>([
  [
    'coins',
    { to: OTHER, value: `0x${parseEther('0.25').toString(16)}` },
    { changes: [{ changeType: 'TRANSFER', assetType: 'NATIVE', amount: '0.25' }] },
  ],
  [
    'tokens',
    { to: USDT, data: transfer('1.5') },
    { changes: [{ changeType: 'TRANSFER', symbol: 'USDT', amount: '1.5', to: OTHER }] },
  ],
  [
    'an allowance without limit',
    { to: USDT, data: approveAll },
    { changes: [{ changeType: 'APPROVE', symbol: 'USDT', amount: '∞', to: OTHER }] },
  ],
  ['more tokens than there are', { to: USDT, data: transfer('999999999') }, { error: 'reverted' }],
])('a transaction with %s is run without being sent', async (_, call, result) => {
  const { token } = running.signIn('ann@example.test')
  const body = { chain: 'ETH', from: OWN, ...call }
  const answer = await running.call('POST', '/evm/simulate', { token, body })
  // Compares just the listed fields, so a change may also carry others, such as `contractAddress`.
  expect(answer.body).toMatchObject({ result })
})

test('a contract that reports without end keeps nobody waiting', async () => {
  const { service } = running
  const account = privateKeyToAccount(generatePrivateKey())
  await service.chains.fund({ chain: 'ETH', address: account.address, amount: '1' })
  const wallet = createWalletClient({ account, transport: evmTransport(service, 'ETH') })
  // It reports nothing, again and again, until a sixth of a block's gas is gone.
  const data = '0x6011600c60003960116000f35b60006000a05a63017d78401060005700'
  // Without `to`, the transaction creates a contract. Its address is known from the receipt, hence
  // the wait below.
  const hash = await wallet.sendTransaction({ chain: null, data })
  const receipt = await evmReader(service, 'ETH')?.waitForTransactionReceipt({ hash })
  const { token } = running.signIn('ann@example.test')
  const body = { chain: 'ETH', from: OWN, to: receipt?.contractAddress }
  const began = performance.now()
  const answer = await running.call('POST', '/evm/simulate', { token, body })
  expect(answer.body).toEqual({ result: { error: 'reverted' } })
  // The error alone would not be enough: the answer must also arrive within three seconds.
  expect(performance.now() - began).toBeLessThan(3000)
}, 60_000)
