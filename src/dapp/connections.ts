import { checkedAddresses } from '../account/checkedAddresses'
import { persistentValue, readStrings } from './persistentValue'
import type { Family } from './protocol'

/** Address keys of the chains whose addresses are shared with sites. */
const ADDRESS_KEYS: Record<Family, string> = {
  evm: 'EVM',
  sol: 'SOL',
  trx: 'TRX',
  btc: 'BTC_TR',
  sui: 'SUI',
}

type Addresses = Readonly<Record<string, string | undefined>> | null | undefined

function byFamily(addresses: Addresses): Partial<Record<Family, string>> {
  const shared = Object.entries(ADDRESS_KEYS).map(([family, chain]) => [family, addresses?.[chain]])
  return Object.fromEntries(shared.filter(([, address]) => address))
}

/**
 * Returns the addresses that a connected site gets. Only checked ones, because the site may send money
 * there.
 */
export const sharedAddresses = (wallet: Parameters<typeof checkedAddresses>[0] | null) =>
  byFamily(wallet && checkedAddresses(wallet).addresses)

/** Returns the address that identifies a wallet in the stored connections. */
export const ownerOf = (addresses: Addresses): string => Object.values(byFamily(addresses))[0] ?? ''

/** Hosts by wallet address, in lower case and in the order of connection. */
type DappConnectionMap = Readonly<Record<string, readonly string[]>>

const connections = persistentValue<DappConnectionMap>('vx_dapp_conn_v1', (stored) =>
  stored && typeof stored === 'object' && !Array.isArray(stored) ? { ...stored } : {},
)

export const hostsOf = (map: DappConnectionMap, address: string) =>
  readStrings(map[address.toLowerCase()])

export const useConnections = connections.useValue

export async function isConnected(address: string, host: string): Promise<boolean> {
  if (!address || !host) return false
  return hostsOf(await connections.load(), address).includes(host.toLowerCase())
}

async function change(address: string, host: string, isOn: boolean) {
  if (!address || !host) return
  const site = host.toLowerCase()
  await connections.change((map) => {
    const others = hostsOf(map, address).filter((known) => known !== site)
    return { ...map, [address.toLowerCase()]: isOn ? [...others, site] : others }
  })
}

export const connect = (address: string, host: string) => change(address, host, true)
export const disconnect = (address: string, host: string) => change(address, host, false)

/** Deletes the connections of removed wallets. */
export async function forgetConnections(addresses: readonly string[]): Promise<void> {
  const removed = addresses.map((address) => address.toLowerCase())
  await connections.change((map) =>
    Object.fromEntries(Object.entries(map).filter(([address]) => !removed.includes(address))),
  )
}
