/**
 * Every chain that the wallet knows, one record each. Plain data without imports: the app, the key
 * pages and the local service read it. Whoever needs a list of chains asks the records for it.
 */
export type ChainRecord = {
  /** Upper case and unique, such as "ETH" or "BTC_TR". The service and stored records use it too. */
  key: string
  name: string
  /** The letter of the disc that stands in for a missing logo; else the first one of the name. */
  short?: string
  color: string
  /** Symbol of the coin that pays the fees, as balances carry it. */
  native: string
  family: ChainFamily
  /** Chinese label of the group in the network picker. */
  group: string
  /** A folder of the logo repository, or a path on the web host. */
  logo: string
  /** Only EVM chains: the number that makes a signature count on this chain and no other. */
  chainId?: number
  /** Gas price for when no node can be asked. */
  usualGwei?: number
  /**
   * The key pages sign nothing dearer, whatever a node answers: well above all that was ever usual.
   * In gwei per unit of gas, on Bitcoin in satoshis per virtual byte, elsewhere in whole coins.
   */
  highestFee?: number
  /** What a swap leaves of the native coin for fees, and what one to another chain leaves. */
  swapReserve?: number
  bridgeReserve?: number
  /** Address of a transaction's page, without the hash. */
  explorer?: string
  /** The chain's name in the addresses of the RPC provider. */
  provider?: string
  can?: readonly ChainAbility[]
  /** What is sent there is lost: nobody is led to it. What somebody holds stays in sight. */
  hasEnded?: true
}

export type ChainAbility =
  /** Its nodes tell what a transfer costs now. */
  | 'liveFee'
  /** It also charges for its data on Ethereum. */
  | 'l1Fee'
  /** The service tells what a spender may take. */
  | 'allowance'
  /** What a wallet has approved can be listed and taken back. */
  | 'approvals'
  /** Tokens can be added by their contract. */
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

const records = [
  {
    key: 'BTC',
    name: 'Bitcoin',
    color: '#f7931a',
    native: 'BTC',
    family: 'BTC',
    group: '主流',
    logo: 'bitcoin',
    highestFee: 2000,
    explorer: 'https://mempool.space/tx/',
  },
  {
    key: 'ETH',
    name: 'Ethereum',
    color: '#627eea',
    native: 'ETH',
    family: 'EVM',
    group: '主流',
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
  {
    key: 'BSC',
    name: 'BNB Chain',
    color: '#f3ba2f',
    native: 'BNB',
    family: 'EVM',
    group: '主流',
    logo: 'smartchain',
    chainId: 56,
    usualGwei: 1,
    highestFee: 500,
    swapReserve: 0.0008,
    bridgeReserve: 0.002,
    explorer: 'https://bscscan.com/tx/',
    provider: 'bnb-mainnet',
    can: ['liveFee', 'approvals', 'allowance', 'tokens'],
  },
  {
    key: 'SOL',
    name: 'Solana',
    color: '#9945ff',
    native: 'SOL',
    family: 'SOL',
    group: '主流',
    logo: 'solana',
    highestFee: 0.1,
    swapReserve: 0.002,
    bridgeReserve: 0.01,
    explorer: 'https://solscan.io/tx/',
    can: ['tokens'],
  },
  {
    key: 'TRX',
    name: 'Tron',
    color: '#ee2c25',
    native: 'TRX',
    family: 'TRX',
    group: '主流',
    logo: 'tron',
    highestFee: 1000,
    swapReserve: 15,
    bridgeReserve: 30,
    explorer: 'https://tronscan.org/#/transaction/',
    can: ['tokens'],
  },
  {
    key: 'BASE',
    name: 'Base',
    color: '#0052ff',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'base',
    chainId: 8453,
    usualGwei: 0.05,
    highestFee: 500,
    swapReserve: 0.0003,
    bridgeReserve: 0.001,
    explorer: 'https://basescan.org/tx/',
    provider: 'base-mainnet',
    can: ['liveFee', 'approvals', 'l1Fee', 'allowance', 'tokens'],
  },
  {
    key: 'ARBITRUM',
    name: 'Arbitrum',
    color: '#28a0f0',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'arbitrum',
    chainId: 42_161,
    usualGwei: 0.1,
    highestFee: 500,
    swapReserve: 0.0003,
    bridgeReserve: 0.001,
    explorer: 'https://arbiscan.io/tx/',
    provider: 'arb-mainnet',
    can: ['liveFee', 'approvals', 'allowance', 'tokens'],
  },
  {
    key: 'OPTIMISM',
    name: 'Optimism',
    color: '#ff0420',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'optimism',
    chainId: 10,
    usualGwei: 0.001,
    highestFee: 500,
    swapReserve: 0.0003,
    bridgeReserve: 0.001,
    explorer: 'https://optimistic.etherscan.io/tx/',
    provider: 'opt-mainnet',
    can: ['liveFee', 'approvals', 'l1Fee', 'tokens'],
  },
  {
    key: 'POLYGON',
    name: 'Polygon',
    color: '#8247e5',
    native: 'MATIC',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'polygon',
    chainId: 137,
    usualGwei: 35,
    highestFee: 20_000,
    swapReserve: 0.05,
    bridgeReserve: 0.1,
    explorer: 'https://polygonscan.com/tx/',
    provider: 'polygon-mainnet',
    can: ['liveFee', 'approvals', 'allowance', 'tokens'],
  },
  {
    key: 'ZKSYNC',
    name: 'zkSync Era',
    color: '#4e529a',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'zksync',
    chainId: 324,
    usualGwei: 0.05,
    highestFee: 500,
    provider: 'zksync-mainnet',
    can: ['tokens'],
  },
  {
    key: 'LINEA',
    name: 'Linea',
    color: '#61dfff',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'linea',
    chainId: 59_144,
    usualGwei: 0.5,
    highestFee: 500,
    provider: 'linea-mainnet',
    can: ['tokens'],
  },
  {
    key: 'SCROLL',
    name: 'Scroll',
    color: '#ffdcb8',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'scroll',
    chainId: 534_352,
    usualGwei: 0.5,
    highestFee: 500,
    provider: 'scroll-mainnet',
    can: ['tokens'],
  },
  {
    key: 'BLAST',
    name: 'Blast',
    color: '#cfa000',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'blast',
    chainId: 81_457,
    usualGwei: 0.05,
    highestFee: 500,
    provider: 'blast-mainnet',
    can: ['tokens'],
  },
  {
    key: 'MANTLE',
    name: 'Mantle',
    color: '#02b8c0',
    native: 'MNT',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'mantle',
    chainId: 5000,
    usualGwei: 0.05,
    highestFee: 1000,
    can: ['tokens'],
  },
  {
    key: 'ZKEVM',
    name: 'Polygon zkEVM',
    short: 'Z',
    color: '#8247e5',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'polygonzkevm',
    chainId: 1101,
    usualGwei: 0.5,
    highestFee: 500,
  },
  {
    key: 'MANTA',
    name: 'Manta',
    color: '#2563eb',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'manta',
    chainId: 169,
    usualGwei: 0.05,
    highestFee: 500,
  },
  {
    key: 'MODE',
    name: 'Mode',
    color: '#bfd200',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'mode',
    chainId: 34_443,
    usualGwei: 0.05,
    highestFee: 500,
  },
  {
    key: 'OPBNB',
    name: 'opBNB',
    color: '#f3ba2f',
    native: 'BNB',
    family: 'EVM',
    group: 'EVM L2',
    logo: 'opbnb',
    chainId: 204,
    usualGwei: 0.001,
    highestFee: 500,
  },
  {
    key: 'AVALANCHE',
    name: 'Avalanche',
    color: '#e84142',
    native: 'AVAX',
    family: 'EVM',
    group: 'EVM L1',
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
  {
    key: 'FANTOM',
    name: 'Fantom',
    color: '#1969ff',
    native: 'FTM',
    family: 'EVM',
    group: 'EVM L1',
    logo: 'fantom',
    hasEnded: true,
    chainId: 250,
    usualGwei: 25,
    highestFee: 20_000,
    can: ['tokens'],
  },
  {
    key: 'CELO',
    name: 'Celo',
    color: '#35d07f',
    native: 'CELO',
    family: 'EVM',
    group: 'EVM L1',
    logo: 'celo',
    chainId: 42_220,
    usualGwei: 5,
    highestFee: 5000,
  },
  {
    key: 'GNOSIS',
    name: 'Gnosis',
    color: '#3e6957',
    native: 'XDAI',
    family: 'EVM',
    group: 'EVM L1',
    logo: 'xdai',
    chainId: 100,
    usualGwei: 2,
    highestFee: 5000,
  },
  {
    key: 'AURORA',
    name: 'Aurora',
    color: '#78d64b',
    native: 'ETH',
    family: 'EVM',
    group: 'EVM L1',
    logo: 'aurora',
    chainId: 1313161_554,
    usualGwei: 0.07,
    highestFee: 500,
  },
  {
    key: 'CONFLUX',
    name: 'Conflux eSpace',
    color: '#17b0a8',
    native: 'CFX',
    family: 'EVM',
    group: 'EVM L1',
    logo: '/logos/conflux-token.png',
    chainId: 1030,
    usualGwei: 20,
    highestFee: 20_000,
  },
  {
    key: 'BOTCHAIN',
    name: 'BOT Chain',
    color: '#2bd4a8',
    native: 'BOT',
    family: 'EVM',
    group: 'EVM L1',
    logo: '/logos/botchain.png',
    chainId: 677,
    usualGwei: 1,
    highestFee: 1000,
  },
  {
    key: 'COSMOS',
    name: 'Cosmos Hub',
    short: 'A',
    color: '#2e3148',
    native: 'ATOM',
    family: 'COSMOS',
    group: 'Cosmos 系',
    logo: 'cosmos',
  },
  {
    key: 'MEC',
    name: 'MetaEarth',
    color: '#2bb673',
    native: 'MEC',
    family: 'COSMOS',
    group: 'Cosmos 系',
    logo: '/logos/mec.png',
  },
  {
    key: 'INJ',
    name: 'Injective',
    color: '#00d2ff',
    native: 'INJ',
    family: 'INJ',
    group: 'Cosmos 系',
    logo: 'injective',
  },
  {
    key: 'TON',
    name: 'TON',
    color: '#0098ea',
    native: 'TON',
    family: 'TON',
    group: '非 EVM',
    logo: 'ton',
    explorer: 'https://tonviewer.com/transaction/',
  },
  {
    key: 'SUI',
    name: 'Sui',
    color: '#4ca3ff',
    native: 'SUI',
    family: 'SUI',
    group: '非 EVM',
    logo: 'sui',
    highestFee: 1,
    explorer: 'https://suiscan.xyz/mainnet/tx/',
  },
  {
    key: 'APTOS',
    name: 'Aptos',
    color: '#2dd8a7',
    native: 'APT',
    family: 'APTOS',
    group: '非 EVM',
    logo: 'aptos',
  },
  {
    key: 'NEAR',
    name: 'NEAR',
    color: '#5f8afa',
    native: 'NEAR',
    family: 'NEAR',
    group: '非 EVM',
    logo: 'near',
  },
  {
    key: 'XRP',
    name: 'XRP',
    color: '#23292f',
    native: 'XRP',
    family: 'XRP',
    group: '非 EVM',
    logo: 'ripple',
    explorer: 'https://livenet.xrpl.org/transactions/',
  },
  {
    key: 'DOT',
    name: 'Polkadot',
    short: 'D',
    color: '#e6007a',
    native: 'DOT',
    family: 'DOT',
    group: '非 EVM',
    logo: 'polkadot',
  },
  {
    key: 'XLM',
    name: 'Stellar',
    short: 'X',
    color: '#08b5e5',
    native: 'XLM',
    family: 'XLM',
    group: '非 EVM',
    logo: 'stellar',
  },
  {
    key: 'BTC_TR',
    name: 'BTC Taproot',
    color: '#5d3fd3',
    native: 'BTC',
    family: 'BTC',
    group: 'BTC 系',
    logo: 'bitcoin',
    highestFee: 2000,
  },
  {
    key: 'LTC',
    name: 'Litecoin',
    color: '#345d9d',
    native: 'LTC',
    family: 'LTC',
    group: 'BTC 系',
    logo: 'litecoin',
    explorer: 'https://litecoinspace.org/tx/',
  },
  {
    key: 'DOGE',
    name: 'Dogecoin',
    color: '#c2a633',
    native: 'DOGE',
    family: 'DOGE',
    group: 'BTC 系',
    logo: 'doge',
    explorer: 'https://dogechain.info/tx/',
  },
] as const satisfies readonly ChainRecord[]

/** A list that somebody writes down can only name chains that exist. */
export type ChainKey = (typeof records)[number]['key']

export const chainTable: readonly (ChainRecord & { key: ChainKey })[] = records

const byKey = new Map<string, ChainRecord>(chainTable.map((chain) => [chain.key, chain]))

export const chainRecord = (key: string): ChainRecord | undefined => byKey.get(key)

/** Whether somebody may be led to get coins there. Chains that users added are their own choice. */
export const isAlive = (key: string): boolean => !byKey.get(key)?.hasEnded

export const chainCan = (key: string, ability: ChainAbility): boolean =>
  byKey.get(key)?.can?.includes(ability) ?? false

export const chainsThatCan = (ability: ChainAbility): ChainKey[] =>
  chainTable.filter(({ can }) => can?.includes(ability)).map(({ key }) => key)

/** One figure of every chain that has it, by chain key. */
export const byChain = <Field extends keyof ChainRecord>(field: Field) =>
  Object.fromEntries(
    chainTable.flatMap(({ key, [field]: value }) => (value === undefined ? [] : [[key, value]])),
  ) as Record<string, NonNullable<ChainRecord[Field]>>
