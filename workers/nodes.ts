/** Values of the page's build; a build that sets none talks to the service that served the page. */
const settings: Record<string, string | undefined> =
  (import.meta as { env?: Record<string, string> }).env ?? {}

const nodeHost = settings.VITE_NODE_HOST || `${globalThis.location?.origin}/chain`

/** Addresses of the chain nodes, all in the form public nodes use. */
export type Nodes = {
  evm(chain: string): string
  tron: string
  solana: string
  sui: string
  /** An Esplora-style API that also answers /v1/fees/recommended. */
  bitcoin: string
}

export const nodes: Nodes = {
  evm: (chain) => `${nodeHost}/evm/${chain}`,
  tron: `${nodeHost}/tron`,
  solana: `${nodeHost}/sol`,
  sui: `${nodeHost}/sui`,
  bitcoin: `${nodeHost}/btc`,
}

/** Where outside DApps are reached. */
export const relay = {
  url:
    settings.VITE_WALLETCONNECT_RELAY ||
    `${globalThis.location?.origin.replace(/^http/, 'ws')}/walletconnect`,
  projectId: settings.VITE_WALLETCONNECT_PROJECT || 'local',
}
