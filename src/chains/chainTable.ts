/**
 * All supported chains, with one record for each. To add a chain, start here. Keep this file free of imports:
 * the app, the key pages and the local service read it. Derive lists of chains from these records.
 */
type ChainRecord = {
  /** Upper case and unique, such as "ETH" or "BTC_TR". Also used by the service and in stored data. */
  key: string
  name: string
  /** The letter that is shown instead of a missing logo. By default, the first one of the name. */
  short?: string
  color: string
  /** Symbol of the coin that pays the fees. */
  native: string
  family: ChainFamily
  /** Chinese label of the group in the network picker. */
  group: string
  /** A folder in the logo repository, or a path at the service. */
  logo: string
  /** EVM chains only. Signatures are valid only for the chain with this ID. */
  chainId?: number
  /** Gas price that is used if no node responds. */
  usualGwei?: number
  /**
   * The highest fee that the key pages sign, whatever a node says. In gwei per unit of gas, on Bitcoin in
   * satoshis per virtual byte, elsewhere in whole coins. By default 500.
   */
  highestFee?: number
  /** Amounts of the native coin that a swap or a bridge leaves for later fees. */
  swapReserve?: number
  bridgeReserve?: number
  /** URL of a transaction's page, without the hash. */
  explorer?: string
  /** The chain's name in the URLs of the RPC provider. */
  provider?: string
  can?: readonly ChainAbility[]
  /** The chain was shut down, and coins sent to it are lost. The app shows balances, but offers no address. */
  hasEnded?: true
}

type ChainAbility =
  /** Its nodes report the current fee of a transfer. */
  | 'liveFee'
  /** It also charges for storing data on Ethereum. */
  | 'l1Fee'
  /** The service can look up allowances. */
  | 'allowance'
  /** Approvals can be listed and revoked. */
  | 'approvals'
  /** Users can add tokens by their contract address. */
  | 'tokens'

export const FAMILIES = [
  'EVM',
  'SOL',
  'TRX',
  'BTC',
  'COSMOS',
  'INJ',
  'TON',
  'SUI',
  'APTOS',
  'NEAR',
  'XRP',
  'LTC',
  'DOGE',
  'DOT',
  'XLM',
] as const

export type ChainFamily = (typeof FAMILIES)[number]

/** By default, a chain is its own family, and its key is the name of its coin and its logo. */
type Entry = Omit<ChainRecord, 'key' | 'group' | 'family' | 'native' | 'logo'> &
  Partial<Pick<ChainRecord, 'family' | 'native' | 'logo'>>

/** In the order of the network picker. */
const groups = {
  主流: {
    BTC: {
      name: 'Bitcoin',
      color: '#f7931a',
      logo: 'bitcoin',
      highestFee: 2000,
      explorer: 'https://mempool.space/tx/',
    },
    ETH: {
      name: 'Ethereum',
      color: '#627eea',
      logo: 'ethereum',
      chainId: 1,
      usualGwei: 5,
      highestFee: 1000,
      swapReserve: 0.0006,
      bridgeReserve: 0.0015,
      explorer: 'https://etherscan.io/tx/',
      provider: 'eth-mainnet',
      can: ['liveFee', 'approvals', 'allowance', 'tokens'],
    },
    BSC: {
      name: 'BNB Chain',
      color: '#f3ba2f',
      native: 'BNB',
      logo: 'smartchain',
      chainId: 56,
      usualGwei: 1,
      swapReserve: 0.0008,
      bridgeReserve: 0.002,
      explorer: 'https://bscscan.com/tx/',
      provider: 'bnb-mainnet',
      can: ['liveFee', 'approvals', 'allowance', 'tokens'],
    },
    SOL: {
      name: 'Solana',
      color: '#9945ff',
      logo: 'solana',
      highestFee: 0.1,
      swapReserve: 0.002,
      bridgeReserve: 0.01,
      explorer: 'https://solscan.io/tx/',
      can: ['tokens'],
    },
    TRX: {
      name: 'Tron',
      color: '#ee2c25',
      logo: 'tron',
      highestFee: 1000,
      swapReserve: 15,
      bridgeReserve: 30,
      explorer: 'https://tronscan.org/#/transaction/',
      can: ['tokens'],
    },
  },
  'EVM L2': {
    BASE: {
      name: 'Base',
      color: '#0052ff',
      native: 'ETH',
      chainId: 8453,
      usualGwei: 0.05,
      swapReserve: 0.0003,
      bridgeReserve: 0.001,
      explorer: 'https://basescan.org/tx/',
      provider: 'base-mainnet',
      can: ['liveFee', 'approvals', 'l1Fee', 'allowance', 'tokens'],
    },
    ARBITRUM: {
      name: 'Arbitrum',
      color: '#28a0f0',
      native: 'ETH',
      chainId: 42_161,
      usualGwei: 0.1,
      swapReserve: 0.0003,
      bridgeReserve: 0.001,
      explorer: 'https://arbiscan.io/tx/',
      provider: 'arb-mainnet',
      can: ['liveFee', 'approvals', 'allowance', 'tokens'],
    },
    OPTIMISM: {
      name: 'Optimism',
      color: '#ff0420',
      native: 'ETH',
      chainId: 10,
      usualGwei: 0.001,
      swapReserve: 0.0003,
      bridgeReserve: 0.001,
      explorer: 'https://optimistic.etherscan.io/tx/',
      provider: 'opt-mainnet',
      can: ['liveFee', 'approvals', 'l1Fee', 'tokens'],
    },
    POLYGON: {
      name: 'Polygon',
      color: '#8247e5',
      native: 'MATIC',
      chainId: 137,
      usualGwei: 35,
      highestFee: 20_000,
      swapReserve: 0.05,
      bridgeReserve: 0.1,
      explorer: 'https://polygonscan.com/tx/',
      provider: 'polygon-mainnet',
      can: ['liveFee', 'approvals', 'allowance', 'tokens'],
    },
    ZKSYNC: {
      name: 'zkSync Era',
      color: '#4e529a',
      native: 'ETH',
      chainId: 324,
      usualGwei: 0.05,
      provider: 'zksync-mainnet',
      can: ['tokens'],
    },
    LINEA: {
      name: 'Linea',
      color: '#61dfff',
      native: 'ETH',
      chainId: 59_144,
      usualGwei: 0.5,
      provider: 'linea-mainnet',
      can: ['tokens'],
    },
    SCROLL: {
      name: 'Scroll',
      color: '#ffdcb8',
      native: 'ETH',
      chainId: 534_352,
      usualGwei: 0.5,
      provider: 'scroll-mainnet',
      can: ['tokens'],
    },
    BLAST: {
      name: 'Blast',
      color: '#cfa000',
      native: 'ETH',
      chainId: 81_457,
      usualGwei: 0.05,
      provider: 'blast-mainnet',
      can: ['tokens'],
    },
    MANTLE: {
      name: 'Mantle',
      color: '#02b8c0',
      native: 'MNT',
      chainId: 5000,
      usualGwei: 0.05,
      highestFee: 1000,
      can: ['tokens'],
    },
    ZKEVM: {
      name: 'Polygon zkEVM',
      short: 'Z',
      color: '#8247e5',
      native: 'ETH',
      logo: 'polygonzkevm',
      chainId: 1101,
      usualGwei: 0.5,
    },
    MANTA: { name: 'Manta', color: '#2563eb', native: 'ETH', chainId: 169, usualGwei: 0.05 },
    MODE: { name: 'Mode', color: '#bfd200', native: 'ETH', chainId: 34_443, usualGwei: 0.05 },
    OPBNB: { name: 'opBNB', color: '#f3ba2f', native: 'BNB', chainId: 204, usualGwei: 0.001 },
  },
  'EVM L1': {
    AVALANCHE: {
      name: 'Avalanche',
      color: '#e84142',
      native: 'AVAX',
      logo: 'avalanchec',
      chainId: 43_114,
      usualGwei: 30,
      highestFee: 20_000,
      swapReserve: 0.01,
      bridgeReserve: 0.02,
      explorer: 'https://snowtrace.io/tx/',
      provider: 'avax-mainnet',
      can: ['tokens'],
    },
    FANTOM: {
      name: 'Fantom',
      color: '#1969ff',
      native: 'FTM',
      chainId: 250,
      usualGwei: 25,
      highestFee: 20_000,
      can: ['tokens'],
      hasEnded: true,
    },
    CELO: { name: 'Celo', color: '#35d07f', chainId: 42_220, usualGwei: 5, highestFee: 5000 },
    GNOSIS: {
      name: 'Gnosis',
      color: '#3e6957',
      native: 'XDAI',
      logo: 'xdai',
      chainId: 100,
      usualGwei: 2,
      highestFee: 5000,
    },
    AURORA: {
      name: 'Aurora',
      color: '#78d64b',
      native: 'ETH',
      chainId: 1_313_161_554,
      usualGwei: 0.07,
    },
    CONFLUX: {
      name: 'Conflux eSpace',
      color: '#17b0a8',
      native: 'CFX',
      logo: '/logos/conflux-token.png',
      chainId: 1030,
      usualGwei: 20,
      highestFee: 20_000,
    },
    BOTCHAIN: {
      name: 'BOT Chain',
      color: '#2bd4a8',
      native: 'BOT',
      logo: '/logos/botchain.png',
      chainId: 677,
      usualGwei: 1,
      highestFee: 1000,
    },
  },
  'Cosmos 系': {
    COSMOS: { name: 'Cosmos Hub', short: 'A', color: '#2e3148', native: 'ATOM' },
    MEC: { name: 'MetaEarth', color: '#2bb673', family: 'COSMOS', logo: '/logos/mec.png' },
    INJ: { name: 'Injective', color: '#00d2ff', logo: 'injective' },
  },
  '非 EVM': {
    TON: { name: 'TON', color: '#0098ea', explorer: 'https://tonviewer.com/transaction/' },
    SUI: {
      name: 'Sui',
      color: '#4ca3ff',
      highestFee: 1,
      explorer: 'https://suiscan.xyz/mainnet/tx/',
    },
    APTOS: { name: 'Aptos', color: '#2dd8a7', native: 'APT' },
    NEAR: { name: 'NEAR', color: '#5f8afa' },
    XRP: {
      name: 'XRP',
      color: '#23292f',
      logo: 'ripple',
      explorer: 'https://livenet.xrpl.org/transactions/',
    },
    DOT: { name: 'Polkadot', short: 'D', color: '#e6007a', logo: 'polkadot' },
    XLM: { name: 'Stellar', short: 'X', color: '#08b5e5', logo: 'stellar' },
  },
  'BTC 系': {
    BTC_TR: {
      name: 'BTC Taproot',
      color: '#5d3fd3',
      native: 'BTC',
      family: 'BTC',
      logo: 'bitcoin',
      highestFee: 2000,
    },
    LTC: {
      name: 'Litecoin',
      color: '#345d9d',
      logo: 'litecoin',
      explorer: 'https://litecoinspace.org/tx/',
    },
    DOGE: { name: 'Dogecoin', color: '#c2a633', explorer: 'https://dogechain.info/tx/' },
  },
} as const satisfies Record<string, Record<string, Entry>>

type Groups = typeof groups

/** For hand-written lists, so that the compiler finds unknown chains. */
export type ChainKey = { [Group in keyof Groups]: keyof Groups[Group] }[keyof Groups]

export const CHAIN_GROUPS: readonly string[] = Object.keys(groups)

export const chainTable: readonly (ChainRecord & { key: ChainKey })[] = Object.entries(
  groups,
).flatMap(([group, chains]) =>
  Object.entries<Entry>(chains).map(([key, chain]) => ({
    key: key as ChainKey,
    group,
    family: chain.chainId ? 'EVM' : (key as ChainFamily),
    native: key,
    logo: key.toLowerCase(),
    ...chain,
  })),
)

const byKey = new Map<string, ChainRecord>(chainTable.map((chain) => [chain.key, chain]))

export const chainRecord = (key: string): ChainRecord | undefined => byKey.get(key)

/** Returns false for chains that were shut down. Networks that users added count as alive. */
export const isAlive = (key: string): boolean => !byKey.get(key)?.hasEnded

export const chainCan = (key: string, ability: ChainAbility): boolean =>
  byKey.get(key)?.can?.includes(ability) ?? false

export const chainsThatCan = (ability: ChainAbility): ChainKey[] =>
  chainTable.filter(({ can }) => can?.includes(ability)).map(({ key }) => key)

/** Returns one field of all chains that have it, by chain key. */
export const byChain = <Field extends keyof ChainRecord>(field: Field) =>
  Object.fromEntries(
    chainTable.flatMap(({ key, [field]: value }) => (value === undefined ? [] : [[key, value]])),
  ) as Record<string, NonNullable<ChainRecord[Field]>>
