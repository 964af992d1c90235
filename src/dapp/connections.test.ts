/*
 * Runs the connections against a map in place of the device's storage, which starts with one
 * connected site. The first test connects, queries and disconnects on the same data, so its order
 * matters. The second needs no storage.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { expect, test, vi } from 'vitest'
import { connect, disconnect, isConnected, sharedAddresses } from './connections'

// Vitest moves this call above the imports, so the factory has to create its map itself.
vi.mock('@react-native-async-storage/async-storage', () => {
  const items = new Map([['vx_dapp_conn_v1', '{"0xab":["old.test"]}']])
  const getItem = async (key: string) => items.get(key) ?? null
  const setItem = async (key: string, value: string) => void items.set(key, value)
  return { default: { getItem, setItem } }
})

test('connections belong to one wallet address and one host, ignoring case', async () => {
  // The changes start together and two name the same host. None may get lost, and the repeated one
  // must leave a single entry.
  await Promise.all(['New.test', 'new.test', 'third.test'].map((site) => connect('0xAB', site)))
  expect(await isConnected('0xab', 'old.test')).toBe(true)
  expect(await isConnected('0xAb', 'NEW.test')).toBe(true)
  expect(await isConnected('0xcd', 'new.test')).toBe(false)
  expect(await isConnected('0xab', 'new.test:8443')).toBe(false)
  expect(await isConnected('0xab', '')).toBe(false)

  await disconnect('0xAB', 'OLD.test')
  // The exact text also shows that the wallet address is stored in lower case and the hosts in the
  // order of connection.
  expect(await AsyncStorage.getItem('vx_dapp_conn_v1')).toBe('{"0xab":["new.test","third.test"]}')
})

test('sites only get addresses of keys on this device', () => {
  // "foreign" has no key here and is dropped. "own" has a key but belongs to no chain, so it isn't
  // shared either.
  const wallet = { addresses: { EVM: '0xab', TRX: 'foreign' }, keyAddresses: ['0xab', 'own'] }
  expect(sharedAddresses({ ...wallet, hasLocalShare: true })).toEqual({ evm: '0xab' })
})
