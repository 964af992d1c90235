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

/** Several unlisted holdings in a row cost one refresh. */
const UNLISTED_DELAY_MS = 2000

export const balancesPart: SessionPart<BalancesState> = (set, get) => {
  let refreshTimer: ReturnType<typeof setTimeout> | undefined

  function refreshSoon() {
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
      // Whose wallets are unknown does not own nothing.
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
        // Another wallet has a refresh of its own.
        if (isStillShown()) set({ balancesStatus: 'failed' })
      }
    },

    patchBalance(message) {
      if (message.type !== 'balance' || !message.chain || !message.symbol) return
      const balances = withPushedBalance(get().balances, message)
      if (balances) set({ balances, totalUsd: sumUsd(balances) })
      else refreshSoon()
    },
  }
}

/** What a wallet held when it was seen last, until the service answers. */
export async function lastBalances(walletId: number) {
  const last = await readCache<Partial<Balances>>(cacheKey.balances(walletId))
  return {
    balances: last?.list?.length ? last.list : NOT_LOADED,
    totalUsd: last?.totalUsd ?? 0,
    balancesStatus: 'loading',
  } satisfies Partial<BalancesState>
}

/** The rows after a pushed balance, or null when it is about a holding that is not listed. */
export function withPushedBalance(
  rows: BalanceRow[],
  pushed: BalanceSocketMessage,
): BalanceRow[] | null {
  const isMeant = (row: BalanceRow) => rowKey(row) === rowKey(pushed)
  if (!rows.some(isMeant)) return null

  const amountText = decimalText(pushed.balanceRaw) ?? '0'
  const amount = Number(amountText)
  const usd = Number(pushed.balanceUsd) || 0
  // An emptied token goes, unless the user added it; the native coin stays, since it pays the fees.
  if (pushed.tokenAddress && amount <= 0) {
    return rows.flatMap((row) =>
      !isMeant(row) ? row : row.added ? { ...row, amount, amountText, usd: 0 } : [],
    )
  }
  return rows.map((row) => {
    if (!isMeant(row)) return row
    // Lending positions never count in a total.
    const { byAddress } = pushed
    return { ...row, amount, amountText, byAddress, usd: row.category === 'defi' ? 0 : usd }
  })
}
