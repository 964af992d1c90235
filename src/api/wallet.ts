import type { TokenDetailTarget } from '../chains/tokenKeys'
import { consumer, enc, query, swapAggregator } from './service'

/** A chain of the official list. Its fields are validated where they are used. */
export type OfficialChain = { key?: string } & Record<string, unknown>

export const Chains = {
  list: () => consumer.get<{ chains?: OfficialChain[] }>('/chains', undefined, 10_000),
}

export type AddressRisk = {
  ok?: boolean
  level?: 'block' | 'warn'
  reasons?: { code?: string; message?: string }[]
}

export const Addr = {
  precheck: (chain: string, to: string, tokenContract?: string) =>
    consumer.post<AddressRisk>('/address/precheck', { chain, to, tokenContract }, 7000),
}

export type CoinPrices = Record<string, { usd?: number; usd_24h_change?: number } | undefined>

export const Market = {
  prices: (coinIds: string[], timeoutMs?: number) =>
    consumer.get<CoinPrices>(`/market/prices?ids=${coinIds.join(',')}`, undefined, timeoutMs),
}

export type ListedToken = {
  chain?: string
  symbol: string
  name?: string
  token_address?: string
  address?: string
  decimals?: number
  logo_url?: string
  logoUrl?: string
  /** False if the user added the token by its contract. */
  verified?: boolean
}

type TokenFacts = {
  symbol?: string
  tokenSymbol?: string
  ticker?: string
  name?: string
  tokenName?: string
  decimals?: number
  address?: string
  imageUrl?: string
  logo_url?: string
  logo?: string
  logoUrl?: string
  image?: string
  icon?: string
  /** False if no token list contains the contract. */
  verified?: boolean
}

/** The metadata is in `token`, in `data` or in the response itself. */
export type TokenLookup = TokenFacts & { token?: TokenFacts; data?: TokenFacts }

export const Tokens = {
  list: (chain: string) => consumer.get<{ list?: ListedToken[] }>(`/tokens/list?chain=${chain}`),
  all: () => consumer.get<{ list?: ListedToken[] }>('/tokens/all'),
  resolve: (chain: string, contract: string) =>
    consumer.get<TokenLookup>(`/discover/token/${enc(chain)}/${enc(contract)}`),
  addCustom: (token: {
    chain: string
    token_address: string
    symbol: string
    decimals: number
    logo_url?: string
  }) => consumer.post('/tokens/custom', token),
}

export type Contact = {
  id: number | string
  name?: string
  label?: string
  address: string
  /** "EVM" when missing. */
  chain_family?: string
}

export const Contacts = {
  list: () => consumer.get<{ list?: Contact[] }>('/contacts'),
  add: (contact: { name: string; label: string; address: string; chainFamily: string }) =>
    consumer.post('/contacts', contact),
  remove: (id: Contact['id']) => consumer.delete(`/contacts/${id}`),
}

export const Swap = {
  /** In base units. */
  allowance: (approval: { chain: string; token: string; owner: string; spender: string }) =>
    consumer.post<{ allowance?: string }>('/swap/allowance', approval),
}

export type SwapToken = {
  symbol: string
  address: string
  /** Missing if unknown: such a token can be bought, but not sold. */
  decimals?: number
  isNative?: boolean
  name?: string
  logo?: string
  /** False if the token may imitate another one with the same symbol. */
  verified?: boolean
}

type SwapQuoteRequest = {
  fromChain: string
  fromToken: string
  fromSymbol: string
  fromDecimals: number
  fromIsNative: boolean
  toChain: string
  toToken: string
  toSymbol: string
  toDecimals: number
  toIsNative: boolean
  /** Base units. */
  amountIn: string
  fromAddress: string
  toAddress: string
  slippageBps: number
}

export type SwapRoute = {
  route_id: string
  /** The app supports "evm_tx", "sol_versioned" and "trx_trigger". */
  kind: string
  provider: string
  amountOutReadable?: number
  amountOutUsd?: number
  amountInUsd?: number
  /** Percent. */
  priceImpact?: number
  gasUsd?: number
  feeUsd?: number
  etaSec?: number
}

export type SwapQuote = { ok?: boolean; routes?: SwapRoute[]; recommended_route_id?: string }

export type SwapBuild = {
  kind: string
  swapTransaction?: string
  to?: string
  data?: string
  value?: string
  gas?: number | string
  /** The spender that needs the allowance; `to` if absent. */
  routerAddress?: string
  amountIn?: string
} & Record<string, unknown>

export type BridgeProgress = {
  /** "pending", "submitted", "done" or "failed". */
  status?: string
  substatus?: string
  receiving?: { txHash?: string }
}

export const SwapAgg = {
  tokens: (chain: string) => swapAggregator.get<{ tokens?: unknown }>(`/tokens?chain=${chain}`),
  quote: (request: SwapQuoteRequest) => swapAggregator.post<SwapQuote>('/quote', request),
  build: (choice: { route_id: string; sender: string; recipient: string; solPublicKey?: string }) =>
    swapAggregator.post<{ built?: SwapBuild }>('/build', choice),
  status: (transfer: { provider: string; fromChain: string; toChain: string; txHash: string }) =>
    swapAggregator.get<BridgeProgress>(`/status${query(transfer)}`),
}

export type TokenSearchHit = {
  network: string
  tokenAddress?: string
  baseSymbol?: string
  imageUrl?: string
  liquidityUsd?: number
  priceUsd?: number
  /** Percent. */
  change24h?: number
  poolAddress?: string
}

export type TokenPool = {
  poolAddress: string
  liquidityUsd?: number
  priceUsd?: number
  /** Percent. */
  change24h?: number
  mcap?: number
}

export type TokenMarket = {
  /** The symbol that `ohlc` expects. */
  network?: string
  token?: TokenFacts & {
    priceUsd?: number
    mcap?: number
    fdv?: number
    volume?: number
    volume24hUsd?: number
  }
  pools?: TokenPool[]
}

type OhlcRow = { t: number; o: number; h: number; l: number; c: number; v?: number }

export type TokenSecurity = {
  certik?: { score?: number }
  summary?: { items?: { key: string; status?: string; label: string; value?: string }[] }
  raw?: {
    holder_count?: number | string
    holders?: {
      account?: string
      address?: string
      /** A fraction of the supply. */
      percent?: number | string
      is_locked?: number
    }[]
    lp_holders?: { is_locked?: number }[]
  }
}

export type ResolvedToken = {
  /** "onchain" or "crypto"; anything else is a token without a known market. */
  kind?: string
  symbol?: string
  ticker?: string
  chain?: string
  contract?: string
  image?: string
  priceUsd?: number
  change24h?: number
  high24h?: number
  low24h?: number
  vol24h?: number
  mcap?: number
  fdv?: number
  rank?: number
  /** Token that the app can swap. The contract is "native" for native coins. */
  swap?: { chain: string; contract: string }
  tradeKey?: string
  /** Key for price alerts; absent if the coin has none. */
  alertKey?: string
}

/** Some services leave "24h" out of the names. */
type ShortNames = { change?: number; high?: number; low?: number; vol?: number }

export const Discover = {
  search: (text: string) =>
    consumer.get<{ list?: TokenSearchHit[] }>(`/discover/search?q=${enc(text)}`),
  token: (chain: string, contract: string) =>
    consumer.get<TokenMarket>(`/discover/token/${enc(chain)}/${enc(contract)}`),
  ohlc: (
    network: string,
    pool: string,
    timeframe = 'hour',
    aggregate = '4',
    limit = 200,
    contract?: string | null,
  ) =>
    consumer.get<{ list?: OhlcRow[] }>(
      `/discover/ohlc${query({ network, pool, timeframe, aggregate, limit, contract })}`,
    ),
  security: (chain: string, contract: string) =>
    consumer.get<TokenSecurity>(`/discover/security/${enc(chain)}/${enc(contract)}`),
  async resolve({ symbol, tokenKey, chain, hint }: TokenDetailTarget): Promise<ResolvedToken> {
    const path = `/discover/resolve${query({ symbol, tokenKey, chain, hint })}`
    const { change, high, low, vol, ...token } = await consumer.get<ResolvedToken & ShortNames>(
      path,
    )
    return {
      ...token,
      change24h: token.change24h ?? change,
      high24h: token.high24h ?? high,
      low24h: token.low24h ?? low,
      vol24h: token.vol24h ?? vol,
    }
  },
  cryptoCandles: (symbol: string, tf: string) =>
    consumer.get<{ list?: OhlcRow[] }>(`/discover/crypto-candles${query({ symbol, tf })}`),
}

/** A transaction as the service's history lists it. */
export type TxRow = {
  chain: string
  tx_hash: string
  direction?: string
  category?: string
  from_address?: string
  to_address?: string
  /** Name of the other party, if the user knows them. */
  peer_name?: string
  token_symbol?: string
  token_address?: string
  token_verified?: boolean
  /** Whole units, as text. */
  amount_raw?: string | number
  to_token_symbol?: string
  to_amount_raw?: string | number
  block_time?: string
  created_at?: string
  status?: string
  legs?: {
    direction?: string
    symbol?: string
    amount?: string | number
    contract?: string | null
  }[]
  approve_token?: string
  approve_spender?: string
  approve_amount?: string
  /** Part of the fee paid by the gas balance; 0 if free, absent if the wallet paid. */
  fee_charge_usd?: number
}

type SentTx = {
  direction?: 'in' | 'out'
  chain: string
  txHash: string
  category: 'out' | 'swap' | 'bridge'
  fromAddress: string
  toAddress: string
  tokenSymbol: string
  /** Whole units, as text. */
  amountRaw: string
  toTokenSymbol?: string
  toAmountRaw?: string
}

export const Tx = {
  list: (page = 1, limit = 50, walletId?: number | null, category?: string | null) =>
    consumer.get<{ list?: TxRow[]; total?: number }>(
      `/tx${query({ page, limit, walletId, category })}`,
    ),
  status: (chain: string, hash: string) =>
    consumer.get<{ status?: string; confirmations?: number }>(
      `/tx/status${query({ chain, hash })}`,
    ),
  record: (tx: SentTx) => consumer.post('/tx/record', { direction: 'out', ...tx }),
}

type RechargeToken = { symbol: string; address?: string; decimals: number }

export type GasStatus = {
  /** The network fee can be sponsored. */
  enabled?: boolean
  /** By family; used for chains without an entry in `chainsDetail`. */
  chains?: Record<string, boolean>
  /** By chain key in upper case. */
  chainsDetail?: Record<string, { available?: boolean } | undefined>
  rechargeChains?: string[]
  rechargeTokens?: Record<string, RechargeToken[] | undefined>
  /** By family: "EVM", "SOL" or "TRX". */
  depositAddress?: Record<string, string | undefined>
  freeLeft?: number
  dailyFreeCount?: number
  balanceUsd?: number
  balanceStableUsd?: number
  balanceKvxUsd?: number
}

export type GasQuote = {
  ok?: boolean
  /** "free", or charged to the gas pack. */
  mode?: string
  chargeUsd?: number
  /** Reason for a refusal: "INSUFFICIENT_BALANCE", "OVER_DAILY_CAP", "PASSKEY_REQUIRED", "ACCOUNT_TOO_NEW"… */
  code?: string
}

export type GasRequest = {
  chain: string
  /** The estimated fee in the native coin. */
  estGasNative?: string
  toAddress?: string
  tokenAddress?: string
}

export type GasLedger = {
  orders?: {
    id?: number | string
    biz?: string
    chain?: string
    mode?: string
    status?: string
    charge_usd?: number | string
    created_at?: string
  }[]
  deposits?: {
    id?: number | string
    chain?: string
    token_symbol?: string
    amount_usd?: number | string
    created_at?: string
  }[]
}

export const Gas = {
  status: () => consumer.get<GasStatus>('/gas/status'),
  quote: (request: GasRequest & { biz: 'transfer' | 'swap' | 'dapp' }) =>
    consumer.post<GasQuote>('/gas/quote', request),
  authorize: (
    request: GasRequest & {
      biz: 'transfer' | 'swap' | 'dapp' | 'recharge'
      fromAddress: string
      walletId: number
      /** Idempotency key: a repeated authorisation is charged once. */
      orderId: string
    },
  ) => consumer.post<GasQuote & { authorizeId?: string }>('/gas/authorize', request, 90_000),
  settle: (authorizeId: string, userTxHash: string) =>
    consumer.post('/gas/settle', { authorizeId, userTxHash }),
  recordDeposit: (chain: string, txHash: string) =>
    consumer.post<{ ok?: boolean; creditedUsd?: number; balanceUsd?: number }>(
      '/gas/deposit/record',
      { chain, txHash },
      30_000,
    ),
  ledger: (page = 1, limit = 20) =>
    consumer.get<GasLedger>(`/gas/ledger?page=${page}&limit=${limit}`),
}
