import { decimalText } from '../wallet/amounts'
import type { BalanceSocketMessage } from '../wallet/balances/balanceSocket'
import { type BalanceRow, fetchBalances, rowKey, sumUsd } from '../wallet/balances/fetchBalances'
import { cacheKey, writeCache } from './sessionCache'
import type { BalancesState, SessionPart } from './sessionState'
import { rememberTurn } from './sessionTurn'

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
    balances: [],
    totalUsd: 0,
    balancesLoading: false,

    async refreshBalances() {
      const { wallet } = get()
      if (!wallet?.addresses) return
      const isSameSession = rememberTurn()
      const isStillShown = () => isSameSession() && get().wallet?.id === wallet.id

      set({ balancesLoading: true })
      try {
        const { list, totalUsd } = await fetchBalances(wallet.addresses, undefined, wallet.id)
        if (!isStillShown()) return
        set({ balances: list, totalUsd })
        await writeCache(cacheKey.balances(wallet.id), { list, totalUsd })
      } catch {
        // The rows that are shown stay.
      } finally {
        // Another wallet has a refresh of its own.
        if (isStillShown()) set({ balancesLoading: false })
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
  // An emptied token goes; the native coin stays, since fees are paid with it.
  if (pushed.tokenAddress && amount <= 0) return rows.filter((row) => !isMeant(row))
  return rows.map((row) => {
    if (!isMeant(row)) return row
    // Lending positions never count in a total.
    return { ...row, amount, amountText, usd: row.category === 'defi' ? 0 : usd }
  })
}
