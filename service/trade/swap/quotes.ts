import { randomUUID } from 'node:crypto'
import { formatUnits } from 'viem'
import { z } from 'zod'
import { evmChains } from '../../chains/catalogue'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { address, flag, maybe, text } from '../../fields'
import { comparable } from '../../wallet/base'
import { valueUsd } from '../../wallet/prices'
import { findToken, type ListedToken, listedTokens } from '../../wallet/tokens'
import { contractOf, familyOf, ORDER_GAS, type Order } from './order'
import { exchange, FEE_BPS } from './rates'
import { hasAccountFor, MIN_DEPOSIT } from './solanaSale'

/** How long a quote can be ordered. The app replaces it after half of this time. */
const QUOTE_MS = 60_000

/** These addresses represent a chain's own coin where a contract is required. */
const WRAPPED_SOL = 'So11111111111111111111111111111111111111112'
const NATIVE_PSEUDO = '0xEeeeeEeeeEeEeeEeEeEeeEEEeeeeEeeeeeeeEEeE'

const KINDS: Record<string, string> = { EVM: 'evm_tx', SOL: 'sol_versioned', TRX: 'trx_trigger' }

/** The network fee of an order on chains without gas, in the chain's own coin. */
const OTHER_FEES: Record<string, number> = { SOL: 0.000005, TRX: 15 }

export const quoteRequest = {
  fromChain: text(40),
  fromToken: address,
  fromIsNative: maybe(flag),
  toChain: text(40),
  toToken: address,
  toIsNative: maybe(flag),
  toAddress: maybe(address),
  /** Base units. */
  amountIn: z.string().regex(/^\d{1,40}$/),
}
export type QuoteRequest = z.output<z.ZodObject<typeof quoteRequest>>

type Quote = Omit<Order, 'id' | 'seller' | 'recipient'> & { at: number }

const isSwappable = ({ chain }: ListedToken) => Object.hasOwn(KINDS, familyOf(chain))

export const swapTokens = (chain: string) =>
  listedTokens
    .filter((token) => token.chain === chain && isSwappable(token))
    .map((token) => ({
      symbol: token.symbol,
      address: contractOf(token) || (chain === 'SOL' ? WRAPPED_SOL : NATIVE_PSEUDO),
      decimals: token.decimals,
      isNative: !contractOf(token),
    }))

function findCoin(chain: string, address: string, isNative = false): ListedToken | undefined {
  const isPlaceholder = [WRAPPED_SOL, comparable(NATIVE_PSEUDO)].includes(comparable(address))
  const coin = findToken(chain, isNative || isPlaceholder ? 'NATIVE' : address)
  return coin && isSwappable(coin) ? coin : undefined
}

function networkFeeUsd(chain: string): number {
  const coin = findToken(chain, 'NATIVE')?.symbol ?? ''
  const evm = evmChains[chain]
  return valueUsd(coin, evm ? (Number(evm.baseFee) * ORDER_GAS) / 1e18 : (OTHER_FEES[chain] ?? 0))
}

/** Whether an amount of SOL is too small for a new account. */
const isCrumb = (token: ListedToken, units: bigint) =>
  token.chain === 'SOL' && !contractOf(token) && units < MIN_DEPOSIT

export function quoteBook(service: Service) {
  const quotes = new Map<string, Quote>()

  return {
    /** Returns the routes for a request, or none if the pair isn't supported. */
    async quote(request: QuoteRequest) {
      const none = { ok: false, routes: [] }
      const sold = findCoin(request.fromChain, request.fromToken, request.fromIsNative)
      const bought = findCoin(request.toChain, request.toToken, request.toIsNative)
      if (!sold || !bought || sold === bought) return none
      const soldUnits = BigInt(request.amountIn)
      // The contracts on the local Tron chain don't accept its own coin.
      if (sold.chain === 'TRX' && !contractOf(sold)) return none
      const hasAccount =
        sold.chain === 'SOL' &&
        bought.chain === 'SOL' &&
        (!contractOf(bought) ||
          (await hasAccountFor(service, request.toAddress ?? '', bought.address)))
      const at = Date.now()
      const rate = exchange(sold, soldUnits, bought, at, hasAccount)
      if (!rate || isCrumb(sold, soldUnits) || isCrumb(bought, rate.boughtUnits)) return none

      for (const [id, quote] of quotes) {
        if (at - quote.at <= QUOTE_MS) break // sorted by age
        quotes.delete(id)
      }
      const id = randomUUID()
      quotes.set(id, { sold, soldUnits, bought, boughtUnits: rate.boughtUnits, hasAccount, at })

      const isCross = sold.chain !== bought.chain
      const amountInUsd = valueUsd(sold.symbol, formatUnits(soldUnits, sold.decimals))
      const amountOut = formatUnits(rate.boughtUnits, bought.decimals)
      const route = {
        route_id: id,
        kind: KINDS[familyOf(sold.chain)],
        provider: isCross ? 'Zelvian Bridge' : 'Zelvian Exchange',
        amountOutReadable: Number(amountOut),
        amountOutUsd: valueUsd(bought.symbol, amountOut),
        amountInUsd,
        priceImpact: Number(rate.impactBps) / 100,
        gasUsd: networkFeeUsd(sold.chain),
        feeUsd: (amountInUsd * Number(FEE_BPS)) / 10_000,
        etaSec: isCross ? 20 : 10,
      }
      return { ok: true, routes: [route], recommended_route_id: id }
    },

    take(id: string): Quote {
      const quote = quotes.get(id)
      if (!quote || Date.now() - quote.at > QUOTE_MS) {
        throw new ServiceError(410, '交易已过期,请重新报价后重试', 'QUOTE_EXPIRED')
      }
      return quote
    },
  }
}
