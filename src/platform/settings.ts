import type { Settings } from '../../scripts/settings'
import { namedNodes } from '../chains/namedNodes'
import { isThisMachine } from './isOwnOrigin'

/** The settings of the build. In tests, the environment variables are used directly. */
const settings: Settings = JSON.parse(process.env.EXPO_PUBLIC_SETTINGS ?? 'null') ?? process.env

/** The browser build uses the service that it comes from. Phone builds name theirs. */
export const webHost: string =
  settings.EXPO_PUBLIC_WEB_HOST ??
  // On phones, `location` is the development server.
  (process.env.EXPO_OS === 'web' ? location.origin : 'http://localhost:8080')

/**
 * Returns a value that is only valid for the local service. Everybody knows the keys of the local contracts, so a
 * build for an online service must not trust their addresses.
 */
const localOnly = (value: string, elsewhere = '') => (isThisMachine(webHost) ? value : elsewhere)

/** Another host of the service. Its links open the app as well. */
export const secondWebHost: string = settings.EXPO_PUBLIC_SECOND_WEB_HOST ?? webHost

/** The host of the profile links that users share outside the app. */
export const profileHost: string = settings.EXPO_PUBLIC_PROFILE_HOST ?? webHost

const configuredNodes = namedNodes(settings.VITE_NODES)
/** Returns the nodes of a chain. The service has one for every chain. */
const nodesOf = (chain: string, path: string) =>
  configuredNodes.get(chain) ?? [`${webHost}/chain/${path}`]
const nodeOf = (chain: string, path: string) => nodesOf(chain, path)[0] ?? ''
const [solana = '', secondSolana = solana] = nodesOf('SOL', 'sol')

export const nodes = {
  /** The next one is asked if one doesn't respond. */
  evm: (chainKey: string) => nodesOf(chainKey, `evm/${chainKey}`),
  tron: nodeOf('TRX', 'tron'),
  solana,
  /** Asked if the first one doesn't respond. */
  secondSolana,
  sui: nodeOf('SUI', 'sui'),
  /** An Esplora API that also supports /v1/fees/recommended. */
  bitcoin: nodeOf('BTC', 'btc'),
  litecoin: nodeOf('LTC', 'ltc'),
}
/** Chains whose nodes this build names. */
export const namedChains = [...configuredNodes.keys()]

/** An additional provider for EVM chains and Solana, if both are set. */
export const rpcProvider = {
  host: settings.EXPO_PUBLIC_RPC_PROVIDER_HOST ?? '',
  key: settings.EXPO_PUBLIC_RPC_PROVIDER_KEY ?? '',
}

/** Returns the block explorer's URL. The local chains have pages with the same paths. */
export const explorerOf = (chain: string, address: string): string =>
  // A "#" would hide the path from the service.
  localOnly(
    address.replace(/^https:\/\/[^/]+(\/#)?/, `${webHost}/chain/explorer/${chain}`),
    address,
  )

/** The public list of chains by their numbers. */
export const chainRegistry: string =
  settings.EXPO_PUBLIC_CHAIN_REGISTRY ?? `${webHost}/chain/registry`

/**
 * A token-logo repository: `blockchains/FOLDER/info/logo.png` for a chain or coin and
 * `blockchains/FOLDER/assets/CONTRACT/logo.png` for a token.
 */
export const logoRepository: string =
  settings.EXPO_PUBLIC_LOGO_REPOSITORY ?? `${webHost}/logos/repository`

/** The partner exchange for perpetual futures. The local service runs one. */
export const exchangeHost: string = settings.EXPO_PUBLIC_EXCHANGE_HOST ?? `${webHost}/exchange`

/**
 * The contract on Arbitrum that holds the exchange's deposits. It is part of the build, so that a hijacked exchange
 * can't redirect them.
 */
export const exchangeVault: string =
  settings.EXPO_PUBLIC_EXCHANGE_VAULT ?? localOnly('0x8BdD89Cc5B5e60F6A19ccfa17020d5E235d36f2C')

/**
 * The contracts that hold the money of red packets, by chain or family of chains. Wallets never give them
 * allowances, so calls without a payment can't take anything.
 */
export const packetVaults: string =
  settings.EXPO_PUBLIC_PACKET_VAULT ?? localOnly('EVM=0xA19C083BBBc4000FF5aAA33fC261aaB6161E5e90')

/**
 * The contracts that may take the coins of a swap, by chain or family of chains, as docs/swap-routers.md
 * describes.
 */
export const swapRouters: string =
  settings.EXPO_PUBLIC_SWAP_ROUTERS ??
  localOnly(`
    EVM=0x588205AEbC10c085481cD30B76578a64D3ad3056/a5c4c448/to:6/token:4/least:5
    EVM=0x588205AEbC10c085481cD30B76578a64D3ad3056/3fdac3e8/chain:3/to:4/token:5/least:6
    TRX=TR4u5PPRq493TYWD4xfhLKzQL2kWA1UaNX/3fdac3e8/chain:3/to:4/token:5/least:6
    SOL=8mGd1UmMVJ7QgVP9gj4WWewv6c4HeCKfo9XLP7UWSRZr/01/chain:41.32/to:73.32/token:105.32/least:137.32`)

/** The project under which the push service issues this app's device tokens: a UUID. */
export const pushProjectId: string = settings.EXPO_PUBLIC_PUSH_PROJECT_ID ?? ''

/** Hosts of Telegram and X. The local service replaces them with its own pages. */
export const telegramHost: string = localOnly(`${webHost}/social/telegram`, 'https://t.me')
export const xHost: string = localOnly(`${webHost}/social/x`, 'https://x.com')

/** The bot that checks memberships, without its "@". */
export const telegramBot: string = settings.EXPO_PUBLIC_TELEGRAM_BOT ?? 'ZelvianBot'

/** The e-mail address of the support. */
export const supportAddress: string =
  settings.EXPO_PUBLIC_SUPPORT_EMAIL ?? 'support@zelvian.example'

/** The key of the widget that sells coins. The default is only a placeholder. */
export const onramperKey: string =
  settings.EXPO_PUBLIC_ONRAMPER_KEY ?? 'pk_prod_00000000000000000000000000'
