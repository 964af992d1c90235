import { checkedAddresses } from '../account/checkedAddresses'
import { persistentValue, readStrings } from './persistentValue'
import type { Family } from './protocol'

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

/** Nobody is left whose connections these are. */
export async function forgetConnections(addresses: readonly string[]): Promise<void> {
  const gone = addresses.map((address) => address.toLowerCase())
  await connections.change((map) =>
    Object.fromEntries(Object.entries(map).filter(([address]) => !gone.includes(address))),
  )
}
