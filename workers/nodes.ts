import { namedNodes } from '../src/chains/namedNodes'

/** Settings of the build. Without them, the page uses the service that it comes from. */
const settings: Record<string, string | undefined> =
  (import.meta as { env?: Record<string, string> }).env ?? {}

const named = namedNodes(settings.VITE_NODES)
const nodeOf = (chain: string, path: string) =>
  named.get(chain)?.[0] ?? `${globalThis.location?.origin}/chain/${path}`

/** The nodes that the build names for the same chain after this one. */
export function nextNodes(node: string): string[] {
  const nodesOfChain = [...named.values()].find(([first]) => first === node) ?? []
  return nodesOfChain.slice(1)
}

/** Prefix for nodes that only the app can reach. */
export const OWN_NODE = 'own:'

/** Returns the chain ID of a network that the user added. Its key ends with it. */
export const ownNumber = (chain: string): number | undefined =>
  Number(/^CUSTOM_[A-Z\d]*_(\d+)$/.exec(chain)?.[1]) || undefined

/** URLs of the nodes. All of them have the API of public nodes. */
export type Nodes = {
  evm(chain: string): string
  tron: string
  solana: string
  /** Of another operator, if the build names one. The two check each other. */
  secondSolana?: string
  sui: string
  /** An Esplora API that also supports /v1/fees/recommended. */
  bitcoin: string
}

export const nodes: Nodes = {
  evm: (chain) => (ownNumber(chain) ? OWN_NODE + chain : nodeOf(chain, `evm/${chain}`)),
  tron: nodeOf('TRX', 'tron'),
  solana: nodeOf('SOL', 'sol'),
  secondSolana: named.get('SOL')?.[1],
  sui: nodeOf('SUI', 'sui'),
  bitcoin: nodeOf('BTC', 'btc'),
}

/** The WalletConnect relay. */
export const relay = {
  url:
    settings.VITE_WALLETCONNECT_RELAY ||
    `${globalThis.location?.origin.replace(/^http/, 'ws')}/walletconnect`,
  projectId: settings.VITE_WALLETCONNECT_PROJECT || 'local',
}
