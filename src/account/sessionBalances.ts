import { sessionGuard } from '../api/sessionGuard'
import { decimalText } from '../format/amounts'
import { readCache, writeCache } from '../platform/cache'
import type { BalanceSocketMessage } from '../wallet/balances/balanceSocket'
import {
  type BalanceRow,
  type Balances,
  fetchBalances,
  NOT_LOADED,
  rowKey,
  sumUsd,
} from '../wallet/balances/fetchBalances'
import { cacheKey } from './sessionCache'
import { type BalancesState, noBalances, type SessionPart } from './sessionState'

/** Combines updates of several unlisted tokens into one refresh. */
const UNLISTED_DELAY_MS = 2000

export const balancesPart: SessionPart<BalancesState> = (set, get) => {
  let refreshTimer: ReturnType<typeof setTimeout> | undefined

  function scheduleRefresh() {
    if (refreshTimer) return
    refreshTimer = setTimeout(() => {
      refreshTimer = undefined
      void get().refreshBalances()
    }, UNLISTED_DELAY_MS)
  }

  return {
    ...noBalances,

    async refreshBalances() {
      const { wallet } = get()
      // The wallets could not be loaded, so load them first.
      if (!wallet && get().offline) return get().loadWallet()
      if (!wallet?.addresses) return set(noBalances)
      const isSameSession = sessionGuard()
      const isStillShown = () => isSameSession() && get().wallet?.id === wallet.id

      set({ balancesStatus: 'loading' })
      try {
        const { list, totalUsd } = await fetchBalances(wallet.addresses, undefined, wallet.id)
        if (!isStillShown()) return
        set({ balances: list, totalUsd, balancesStatus: 'loaded' })
        await writeCache(cacheKey.balances(wallet.id), { list, totalUsd })
      } catch {
        if (isStillShown()) set({ balancesStatus: 'failed' })
      }
    },

    patchBalance(message) {
      if (message.type !== 'balance' || !message.chain || !message.symbol) return
      const balances = withPushedBalance(get().balances, message)
      if (balances) set({ balances, totalUsd: sumUsd(balances) })
      else scheduleRefresh()
    },
  }
}

/** Returns the cached balances of a wallet, to show until the service answers. */
export async function lastBalances(walletId: number) {
  const cached = await readCache<Partial<Balances>>(cacheKey.balances(walletId))
  return {
    balances: cached?.list?.length ? cached.list : NOT_LOADED,
    totalUsd: cached?.totalUsd ?? 0,
    balancesStatus: 'loading',
  } satisfies Partial<BalancesState>
}

/** Applies a pushed balance to the rows. Returns null if the token isn't listed. */
export function withPushedBalance(
  rows: BalanceRow[],
  pushed: BalanceSocketMessage,
): BalanceRow[] | null {
  const isUpdated = (row: BalanceRow) => rowKey(row) === rowKey(pushed)
  if (!rows.some(isUpdated)) return null

  const amountText = decimalText(pushed.balanceRaw) ?? '0'
  const amount = Number(amountText)
  const usd = Number(pushed.balanceUsd) || 0
  // An empty token disappears unless the user added it. The native coin always stays, because it pays the fees.
  if (pushed.tokenAddress && amount <= 0) {
    return rows.flatMap((row) =>
      !isUpdated(row) ? row : row.added ? { ...row, amount, amountText, usd: 0 } : [],
    )
  }
  return rows.map((row) => {
    if (!isUpdated(row)) return row
    // Lending positions don't count towards the total.
    const { byAddress } = pushed
    return { ...row, amount, amountText, byAddress, usd: row.category === 'defi' ? 0 : usd }
  })
}
