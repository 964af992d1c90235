/*
 * Reports what a wallet holds, as a sorted list over HTTP and as single changes over WebSockets.
 * Both ways add up the holdings of all the wallet's addresses with heldTogether, so a pushed
 * amount agrees with the list. The set of subscribers links the two halves of the socket part: the
 * route fills it, and the chain listener reads it whenever a balance changes.
 */
import { formatUnits, parseUnits } from 'viem'
import type { WebSocket } from 'ws'
import type { Accounts, Holding, Service, StoredWallet } from '../context'
import { ServiceError } from '../errors'
import { takes } from '../requests'
import { addressesOf, askedWallet, BASE, comparable, ofWallet } from './base'
import { coinBySymbol } from './coins'
import { findToken, type tokens } from './tokens'
import { worthOf } from './worth'

/** A holding of a wallet, in total and by address. */
type Held = Holding & { byAddress?: Record<string, string> }

/**
 * Keeps the request that opened the socket, so that its session can be checked again before each
 * message.
 */
type Subscriber = {
  socket: WebSocket
  walletId: number
  sessionId: number
  request: Parameters<Accounts['session']>[0]
}

const ADDRESS = `${BASE}/balance/subscribe`
/**
 * WebSocket reserves the codes from 4000 to 4999 for applications.
 */
const SIGNED_OUT = 4401
/** Sockets per session. More than anybody has windows. */
const MAX_SOCKETS = 50

/**
 * Identifies an asset across the addresses of a wallet. Contracts that differ only in the case of
 * their hex digits count as the same.
 */
const assetOf = ({ chain, symbol, tokenAddress }: Holding) =>
  `${chain} ${symbol} ${comparable(tokenAddress)}`

type Row = { symbol: string; usd: number; verified: boolean }

/**
 * Sorts by the total value of a coin on all chains, so that a payment on one chain doesn't change
 * the order.
 */
export function mostValuableFirst<T extends Row>(rows: T[]): T[] {
  const worth = new Map<string, number>()
  for (const { symbol, usd } of rows) worth.set(symbol, (worth.get(symbol) ?? 0) + usd)
  // Unknown tokens don't count: anybody can copy the name of a coin.
  const ofCoin = ({ symbol, verified }: Row) => (verified ? (worth.get(symbol) ?? 0) : 0)
  // Sorts the given array in place. Rows of the same coin have equal totals, so their own value
  // decides.
  return rows.sort((a, b) => ofCoin(b) - ofCoin(a) || b.usd - a.usd)
}

/** The balances of a wallet: the whole list on request, changes over a socket. */
export function balances(service: Service, { customHoldings }: ReturnType<typeof tokens>) {
  const { app, accounts, chains, wallets } = service

  function row(holding: Held) {
    const { chain, symbol, tokenAddress, amount, decimals, byAddress } = holding
    // A holding without a contract is the chain's own coin. Any other has to be in the token list,
    // or it gets no logo, since its symbol proves nothing.
    const verified = !tokenAddress || Boolean(findToken(chain, tokenAddress))
    const coin = verified ? coinBySymbol(symbol) : undefined
    return {
      chain,
      symbol,
      tokenAddress,
      amount,
      decimals,
      byAddress,
      usd: worthOf(holding),
      verified,
      ...(coin && { logoUrl: `${service.origin}/logos/${coin.id}.png` }),
    }
  }

  /** Sums up the balances of a family's addresses. */
  async function heldTogether(wallet: StoredWallet): Promise<Held[]> {
    // The addresses come as a set, so one that's listed twice isn't counted twice.
    const sums = new Map<string, Held>()
    for (const address of addressesOf(wallet)) {
      for (const holding of await chains.holdings({ addresses: { address }, addressList: [] })) {
        const { amount, decimals } = holding
        const sum = sums.get(assetOf(holding))
        // Adds whole units as bigints, because floating-point numbers would round: 0.1 and 0.2
        // give exactly 0.3.
        const units = parseUnits(sum?.amount ?? '0', decimals) + parseUnits(amount, decimals)
        const byAddress = { ...sum?.byAddress, [address]: amount }
        sums.set(assetOf(holding), {
          ...holding,
          amount: formatUnits(units, decimals),
          byAddress,
        })
      }
    }
    return [...sums.values()]
  }

  app.get(`${BASE}/wallet/balance`, takes({ query: ofWallet }), async (request) => {
    const wallet = askedWallet(service, request)
    if (!wallet) return { balances: [] }
    const [held, added] = await Promise.all([
      heldTogether(wallet),
      customHoldings(wallet.userId, wallet.addresses.EVM),
    ])
    const isIn =
      (holdings: Holding[]) =>
      ({ chain, tokenAddress }: Holding) =>
        holdings.some(
          (holding) =>
            holding.chain === chain &&
            comparable(holding.tokenAddress) === comparable(tokenAddress),
        )
    const [isHeld, isAdded] = [isIn(held), isIn(added)]
    // A token that's both held and added appears once, with the held amount and the "added" mark.
    const rows = [...held, ...added.filter((token) => !isHeld(token))].map((holding) => ({
      ...row(holding),
      ...(isAdded(holding) && { added: true }),
    }))
    return { balances: mostValuableFirst(rows) }
  })

  const subscribers = new Set<Subscriber>()

  app.get(
    ADDRESS,
    {
      ...takes({ query: ofWallet }),
      websocket: true,
      // Refuses an account without wallets before the socket handler runs, which is why the
      // handler can rule out null.
      preHandler: async (request) => {
        if (!askedWallet(service, request)) throw new ServiceError(404, '钱包不存在', 'NO_WALLET')
      },
    },
    (socket, request) => {
      const wallet = askedWallet(service, request) as StoredWallet
      const { sessionId } = accounts.session(request)
      const subscriber = { socket, walletId: wallet.id, sessionId, request }
      const others = [...subscribers].filter((other) => other.sessionId === sessionId)
      // A set keeps its insertion order, so this ends the session's oldest socket. Its close event
      // then removes it from the set.
      if (others.length >= MAX_SOCKETS) others[0]?.socket.terminate()
      subscribers.add(subscriber)
      socket.on('close', () => subscribers.delete(subscriber))
    },
  )

  // A socket can outlive its session. An error from the session check counts as signed out.
  const stillSignedIn = ({ request }: Subscriber) => {
    try {
      return Boolean(accounts.session(request))
    } catch {
      return false
    }
  }

  chains.onChange(async (change) => {
    for (const wallet of wallets.withAddress(change.address)) {
      const walletSubscribers = [...subscribers].filter(({ walletId }) => walletId === wallet.id)
      // Skips the work of adding up balances that nobody is watching.
      if (walletSubscribers.length === 0) continue
      // The change concerns one address, but the message needs the total of them all.
      const held = (await heldTogether(wallet)).find(
        (holding) => assetOf(holding) === assetOf(change),
      )
      // An asset that's no longer held is missing from the sums, and subscribers must still learn
      // that it's at zero.
      const amount = held?.amount ?? '0'
      // balanceRaw contains the decimal amount, as in the list, not the smallest units.
      const frame = JSON.stringify({
        type: 'balance',
        chain: change.chain,
        symbol: change.symbol,
        tokenAddress: change.tokenAddress,
        balanceRaw: amount,
        byAddress: held?.byAddress ?? {},
        balanceUsd: worthOf({ ...change, amount }),
      })
      for (const subscriber of walletSubscribers) {
        if (stillSignedIn(subscriber)) subscriber.socket.send(frame)
        else subscriber.socket.close(SIGNED_OUT)
      }
    }
  })
}
