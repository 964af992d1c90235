/*
 * Pins down the pickers' rules: the order and merging of tokens, the grouping of networks, the
 * refused entries and node URLs, and that unreadable storage is not overwritten. The last test
 * replaces the storage's read and write with spies. It needs the networks to be unread until then,
 * because the module caches them after the first successful read.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { expect, test, vi } from 'vitest'
import type { BalanceRow } from '../balances/fetchBalances'
import {
  customNetwork,
  listCustomNetworks,
  saveCustomNetwork,
  validateRpcUrl,
} from './customNetworks'
import { networkGroups } from './networkGroups'
import { matchingChoices, tokenChoices } from './tokenChoices'

const USDT = '0xdAC17F958D2ee523a2206206994597C13D831ec7'

test('held tokens come first, and a fake USDT does not hide the genuine one', () => {
  const held = (symbol: string, usd: number, more: Partial<BalanceRow>) =>
    ({
      chain: 'ETH',
      symbol,
      usd,
      amount: 1,
      tokenAddress: '',
      verified: true,
      ...more,
    }) as BalanceRow
  // DAI is worth 9 and ETH 5, so they lead. The rest are worth 0 and sorted by `verified`, which
  // puts the fake USDT last. USDC is dropped as 'defi', and the lower-case USDT is the same
  // contract as the one before it.
  const choices = tokenChoices(
    [
      held('USDT', 0, { tokenAddress: '0xFa15E', verified: false }),
      held('ETH', 5, {}),
      held('USDC', 0, { tokenAddress: '0xa', category: 'defi' }),
      held('DAI', 9, { tokenAddress: '0xd', tokenDecimals: 0 }),
    ],
    [
      { chain: 'ETH', symbol: 'ETH', address: 'NATIVE', decimals: 18 },
      { chain: 'ETH', symbol: 'USDT', address: USDT, decimals: 6 },
      { chain: 'ETH', symbol: 'USDT', address: USDT.toLowerCase(), decimals: 6 },
      { chain: 'BSC', symbol: 'BNB', address: 'NATIVE', decimals: 18 },
      { chain: 'POLYGON', symbol: 'MATIC', address: 'NATIVE', decimals: 18 },
    ],
  )
  expect(choices.map(({ symbol, tokenAddress }) => `${symbol} ${tokenAddress}`)).toEqual([
    'DAI 0xd',
    'ETH ',
    `USDT ${USDT}`,
    'BNB ',
    'MATIC ',
    'USDT 0xFa15E',
  ])
  // 0 is a real number of decimals and must not be lost as if it were missing.
  expect(choices[0]?.decimals).toBe(0)
  expect(matchingChoices(choices, 'ALL', ' 831EC7')).toHaveLength(1)
  expect(matchingChoices(choices, 'BSC', '')).toHaveLength(1)
  // Found by the displayed symbol of MATIC, since the search does not cover the chain.
  expect(matchingChoices(choices, 'ALL', 'pol')).toHaveLength(1)
})

const typed = {
  name: ' Sonic ',
  chainId: ' 146 ',
  rpcUrl: 'https://rpc.example ',
  symbol: 's',
  explorerUrl: '',
}

test('groups networks, including custom ones', () => {
  const own = customNetwork(typed)
  // 'GONE' is in no catalogue and has to appear under its key instead of vanishing.
  const chains = ['POLYGON', 'ETH', 'GONE']
  expect(
    networkGroups(chains, [own]).map(({ title, entries }) => [title, entries[0]?.key]),
  ).toEqual([
    ['主流', 'ETH'],
    ['EVM L2', 'POLYGON'],
    ['自定义网络', 'CUSTOM_SONIC_146'],
    ['其他', 'GONE'],
  ])
  expect(networkGroups(chains, [own], ' pol')).toHaveLength(1)
  expect(networkGroups(chains, [own], 'nothing')).toEqual([])
})

test.each([
  [{ symbol: ' ' }, '请填写名称 / chainId / RPC / 原生币符号'],
  [{ chainId: '0x89' }, 'chainId 必须是数字'],
])('a network with %j is refused', (change, sentence) => {
  // Only one field is spoilt each time, so the message proves which check failed.
  expect(() => customNetwork({ ...typed, ...change })).toThrow(sentence)
})

test.each([
  ['rpc.example', 'RPC 地址格式无效'],
  ['http://rpc.example', 'RPC 必须使用 https'],
  ...[
    'localhost',
    'printer.local',
    '127.0.0.1',
    '192.168.1.5',
    '172.20.0.1',
    '100.127.0.1',
    '10.example.org',
    '[::1]',
    '[fd00::1]',
  ].map((host) => [`https://${host}/rpc`, 'RPC 地址不可指向本机或内网']),
])('%s: %s', (address, sentence) => {
  // `10.example.org` is refused as well, because the patterns compare the start of the host,
  // whether or not it is an IP address.
  expect(() => validateRpcUrl(address as string)).toThrow(sentence)
})

test.each(['https://172.32.0.1', 'https://100.128.0.1', 'https://local.example'])(
  '%s may be saved',
  (address) => {
    // These hosts lie just outside the refused ranges, which end at 172.31 and 100.127.
    expect(validateRpcUrl(` ${address} `)).toBe(address)
  },
)

test('unreadable networks are not overwritten', async () => {
  const stored = [customNetwork({ ...typed, name: 'Old', chainId: '1' })]
  const read = vi.spyOn(AsyncStorage, 'getItem')
  const write = vi.spyOn(AsyncStorage, 'setItem').mockResolvedValue()
  read.mockRejectedValue(new Error('busy'))
  expect(await listCustomNetworks()).toEqual([])
  await expect(saveCustomNetwork(customNetwork(typed))).rejects.toThrow('busy')
  expect(write).not.toHaveBeenCalled()

  // The failed read was not cached, so the next call reads again.
  read.mockResolvedValue(JSON.stringify(stored))
  await saveCustomNetwork(customNetwork(typed))
  // Name and chain ID form the key, so this replaces the network saved before.
  await saveCustomNetwork(customNetwork({ ...typed, symbol: 'new' }))
  const list = await listCustomNetworks()
  expect(list.map(({ key, native }) => `${key} ${native}`)).toEqual([
    'CUSTOM_OLD_1 S',
    'CUSTOM_SONIC_146 NEW',
  ])
  expect(JSON.parse(write.mock.lastCall?.[1] ?? '')).toEqual(JSON.parse(JSON.stringify(list)))
})
