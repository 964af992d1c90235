import { create } from 'zustand'
import { checkedAddresses } from '../account/checkedAddresses'
import { readCache, writeCache } from '../platform/cache'
import type { Family } from './protocol'

const KEY = 'vx_dapp_conn_v1'

/** The chains whose addresses a connected site sees. */
const CHAINS: Record<Family, string> = {
  evm: 'EVM',
  sol: 'SOL',
  trx: 'TRX',
  btc: 'BTC_TR',
  sui: 'SUI',
}

type Addresses = Readonly<Record<string, string | undefined>> | null | undefined

function byFamily(addresses: Addresses): Partial<Record<Family, string>> {
  const shared = Object.entries(CHAINS).map(([family, chain]) => [family, addresses?.[chain]])
  return Object.fromEntries(shared.filter(([, address]) => address))
}

/** What a connected site sees of a wallet: it may well pay to there. */
export const sharedAddresses = (wallet: Parameters<typeof checkedAddresses>[0] | null) =>
  byFamily(wallet && checkedAddresses(wallet).addresses)

/** The address under which a wallet's connections are kept. */
export const ownerOf = (addresses: Addresses): string => Object.values(byFamily(addresses))[0] ?? ''

/** Hosts by wallet address, both in lower case, in the order in which they were connected. */
type DappConnectionMap = Readonly<Record<string, readonly string[]>>

/** Null until the stored connections have been read. */
export const useDappConnections = create<{ map: DappConnectionMap | null }>()(() => ({ map: null }))

async function stored(): Promise<DappConnectionMap> {
  const map = await readCache<DappConnectionMap>(KEY)
  return map && typeof map === 'object' && !Array.isArray(map) ? map : {}
}

let reading: Promise<void> | undefined

export async function loadConnections(): Promise<DappConnectionMap> {
  reading ??= stored().then((map) => useDappConnections.setState({ map }))
  await reading
  return useDappConnections.getState().map ?? {}
}

export function hostsOf(map: DappConnectionMap, address: string): readonly string[] {
  const hosts = map[address.toLowerCase()]
  return Array.isArray(hosts) ? hosts : []
}

async function change(address: string, edit: (hosts: readonly string[]) => readonly string[]) {
  const before = await loadConnections()
  const map = { ...before, [address.toLowerCase()]: edit(hostsOf(before, address)) }
  useDappConnections.setState({ map })
  await writeCache(KEY, map)
}

export async function isConnected(address: string, host: string): Promise<boolean> {
  if (!address || !host) return false
  return hostsOf(await loadConnections(), address).includes(host.toLowerCase())
}

export async function connect(address: string, host: string): Promise<void> {
  if (!address || !host) return
  await change(address, (hosts) => [...new Set([...hosts, host.toLowerCase()])])
}

/** Nobody is left whose connections these are. */
export async function forgetConnections(addresses: readonly string[]): Promise<void> {
  const before = await loadConnections()
  const gone = addresses.map((address) => address.toLowerCase())
  const others = Object.entries(before).filter(([address]) => !gone.includes(address))
  if (others.length === Object.keys(before).length) return
  const map = Object.fromEntries(others)
  useDappConnections.setState({ map })
  await writeCache(KEY, map)
}

export async function disconnect(address: string, host: string): Promise<void> {
  if (!address || !host) return
  await change(address, (hosts) => hosts.filter((known) => known !== host.toLowerCase()))
}
