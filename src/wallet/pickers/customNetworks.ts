import AsyncStorage from '@react-native-async-storage/async-storage'
import { type ChainInfo, getChain, getChains } from '../../chains/catalogue'
import { fetchJson } from '../fetchJson'

/** An EVM network that the user added, outside of the catalogue. */
export type CustomNetwork = ChainInfo & { custom: true; chainId: number; rpcUrl: string }

/** The key page waits for the response. */
const RESPONSE_TIMEOUT_MS = 20_000
const STORED = 'vx_custom_networks_v1'

export const CUSTOM_GROUP = '自定义网络'

let networks: CustomNetwork[] | null = null

async function load(): Promise<CustomNetwork[]> {
  networks ??= parseList(await AsyncStorage.getItem(STORED))
  return networks
}

function parseList(text: string | null): CustomNetwork[] {
  try {
    const list = JSON.parse(text ?? '[]')
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}

async function store(list: CustomNetwork[]): Promise<void> {
  networks = list
  await AsyncStorage.setItem(STORED, JSON.stringify(list))
}

/**
 * Returns the networks in their stored order. Empty if the storage fails; the next call tries
 * again.
 */
export async function listCustomNetworks(): Promise<CustomNetwork[]> {
  try {
    return await load()
  } catch {
    return []
  }
}

/** Networks that the user added, without those of the catalogue. Empty until they are loaded. */
export const ownNetworks = (): CustomNetwork[] =>
  (networks ?? []).filter(({ chainId }) => !getChains().some((chain) => chain.chainId === chainId))

/** Returns a network of the catalogue, or one that the user added once those are loaded. */
export const findNetwork = (key: string): ChainInfo | undefined =>
  getChain(key) ?? networks?.find((network) => network.key === key)

/** Whether the user added the network. DApps work there, but the wallet shows no balances. */
export const isOwnNetwork = (key: string): boolean => !getChain(key) && Boolean(findNetwork(key))

/** Shown when such a network is selected. */
export const OWN_NETWORK_NOTE =
  '自己添加的网络只供浏览器里的 DApp 使用:钱包不显示、也不能发送那里的资产。'

export const isEvmNetwork = (key: string): boolean => findNetwork(key)?.family === 'EVM'

/** Sends a JSON-RPC request to the node of a network that the user added. */
export async function askOwnNode(key: string, question: string): Promise<string> {
  const rpcUrl = (await load()).find((network) => network.key === key)?.rpcUrl
  const request = { body: JSON.parse(question), timeoutMs: RESPONSE_TIMEOUT_MS }
  return JSON.stringify(await fetchJson(validateRpcUrl(rpcUrl ?? ''), request))
}

/**
 * Adds a network, or replaces the one with the same key. Fails if the stored networks can't be
 * read, so that they aren't overwritten.
 */
export async function saveCustomNetwork(network: CustomNetwork): Promise<void> {
  const rpcUrl = validateRpcUrl(network.rpcUrl)
  const others = (await load()).filter(({ key }) => key !== network.key)
  await store([...others, { ...network, rpcUrl }])
}

export async function removeCustomNetwork(key: string): Promise<void> {
  await store((await load()).filter((network) => network.key !== key))
}

type Entries = {
  name: string
  chainId: string
  rpcUrl: string
  symbol: string
  explorerUrl: string
}

/** Returns the entered network, or fails with the error to show. */
export function customNetwork(typed: Entries): CustomNetwork {
  const name = typed.name.trim()
  const chainId = typed.chainId.trim()
  const rpcUrl = typed.rpcUrl.trim()
  const native = typed.symbol.trim().toUpperCase()
  if (!name || !chainId || !rpcUrl || !native) {
    throw new Error('请填写名称 / chainId / RPC / 原生币符号')
  }
  if (!/^[0-9]+$/.test(chainId)) throw new Error('chainId 必须是数字')
  const letters = name
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, 12)
  return {
    custom: true,
    key: `CUSTOM_${letters}_${chainId}`,
    name,
    short: ([...name][0] ?? '').toUpperCase(),
    color: '#3a7bd5',
    native,
    logo: '',
    family: 'EVM',
    group: CUSTOM_GROUP,
    chainId: Number(chainId),
    rpcUrl,
    explorerUrl: typed.explorerUrl.trim() || undefined,
  }
}

/** Loopback, private and link-local addresses, and carrier-grade NAT. */
const PRIVATE_HOSTS = [
  /^localhost$/,
  /\.local$/,
  /^0\.0\.0\.0$/,
  /^\[?::1?\]?$/,
  /^\[(::ffff:|f[cd]|fe[89ab])/,
  /^(127|10|192\.168|169\.254)\./,
  /^172\.(1[6-9]|2\d|3[01])\./,
  /^100\.(6[4-9]|[7-9]\d|1[01]\d|12[0-7])\./,
]

/** Returns the trimmed URL of a node, or fails with the error to show. */
export function validateRpcUrl(text: string): string {
  const address = text.trim()
  const { protocol, hostname } = parseUrl(address)
  if (protocol !== 'https:') throw new Error('RPC 必须使用 https')
  const host = hostname.toLowerCase().replace(/\.$/, '')
  if (PRIVATE_HOSTS.some((form) => form.test(host))) {
    throw new Error('RPC 地址不可指向本机或内网')
  }
  return address
}

function parseUrl(address: string): URL {
  try {
    return new URL(address)
  } catch {
    throw new Error('RPC 地址格式无效')
  }
}
