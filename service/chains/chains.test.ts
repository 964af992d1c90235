/*
 * Tests the local chains through one service that all cases share, so balances from one test
 * remain for the next. They cover starter balances, rejected gifts, and the end of a node whose
 * parent process is killed.
 */
import { spawnSync } from 'node:child_process'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { wait } from '../../src/platform/durations'
import { testChains, walletOf } from './testService'

let chains: Awaited<ReturnType<typeof testChains>>
beforeAll(async () => {
  chains = await testChains()
})
afterAll(() => chains.end())

/**
 * The EVM entry is in lowercase, unlike the address above it. The service checksums both, so they
 * count as one address.
 */
const wallet = {
  ...walletOf('0x52908400098527886E0F7030069857D2E4169EE7'),
  addresses: {
    EVM: '0x52908400098527886e0f7030069857d2e4169ee7',
    TRX: 'TJRabPrwbZy45sbavfcjinPJC18kjpRTv8',
    SOL: '4uQeVj5tqViQh7yWWGStvkEG1Zmhx6uasJtWCJziofM',
    BTC: 'bc1qar0srrr7xfkvy5l643lydnw9re59gtzzwf5mdq',
    BTC_TR: 'bc1p5cyxnuxmeuwuvkwfem96lqzszd02n6xdcjrs20cac6yqjjwudpxqkedrcr',
    SUI: `0x${'12'.repeat(32)}`,
  },
}

test('a new wallet receives starter balances on all chains immediately, and only once', async () => {
  const changes: string[] = []
  chains.onChange(({ chain, symbol, amount }) => void changes.push(`${chain} ${amount} ${symbol}`))
  const childProcesses = () =>
    process.getActiveResourcesInfo().filter((kind) => kind === 'ProcessWrap').length
  const before = childProcesses()
  await chains.addStarterBalances(wallet)
  const held = await chains.holdings(wallet)
  expect(childProcesses()).toBe(before) // Starting a chain's node would delay every new user.

  const amounts = held.map(({ chain, amount, symbol }) => `${chain} ${amount} ${symbol}`)
  expect(amounts).toEqual(
    expect.arrayContaining([
      ...['ETH 0.5 ETH', 'BSC 1 BNB', 'BSC 200 USDT', 'BTC 0.01 BTC', 'BTC_TR 0.01 BTC'],
      ...['TRX 200 USDT', 'SOL 2 SOL', 'SOL 200 USDC', 'SUI 20 SUI'],
    ]),
  )
  // Listeners may run after the balances are readable. Both lists are sorted because the order of
  // changes isn't fixed, and exact equality also catches a balance that is reported twice.
  await wait(20)
  expect(changes.sort()).toEqual([...amounts].sort())

  // Chains on which the ledger already lists the address are skipped.
  await chains.addStarterBalances(wallet)
  expect(await chains.holdings(wallet)).toEqual(held)
})

test.each([
  ['an unknown chain', { chain: 'NOWHERE', address: wallet.addresses.EVM }],
  ["another chain's address", { chain: 'SOL', address: wallet.addresses.EVM }],
  ['a taproot address', { chain: 'BTC', address: wallet.addresses.BTC_TR }],
  ['an unknown token', { chain: 'ETH', address: wallet.addresses.EVM, token: 'NONE' }],
])('cannot fund %s', (_, gift) => {
  // Needs a synchronous throw; a rejected promise would not satisfy `toThrow`.
  expect(() => chains.fund({ ...gift, amount: '1' })).toThrow()
})

// SIGKILL leaves the child no chance to clean up, so only the closing of its pipe can end the
// node.
test('killing the service ends its nodes, too', async () => {
  const script = `
    import { startAnvil } from './service/chains/evm/anvil.ts'
    console.log((await startAnvil(4711, 1n)).url)
    process.kill(process.pid, 'SIGKILL')`
  // The inline script's relative import resolves against the working directory, which has to be
  // the project's root.
  const options = ['--import', 'tsx', '--input-type=module', '-e', script]
  const { signal, stdout } = spawnSync(process.execPath, options, { encoding: 'utf8' })
  expect(signal).toBe('SIGKILL')
  // Polls, because the node may outlive its parent for a moment.
  await vi.waitFor(() => expect(fetch(stdout.trim())).rejects.toThrow('fetch failed'), 3000)
})
