/*
 * Shows the history of the gas balance, top-ups first and then sponsored fees, each in the order
 * the service sent them. Both kinds are reduced to a title, a detail and a figure for the same row
 * component. A failed load shows an error with a retry, while an empty history hides the card.
 */
import { View } from 'react-native'
import type { GasLedger } from '../../api/wallet'
import { networkName } from '../../chains/catalogue'
import { formatCostDollars, formatDollars } from '../../format/figures'
import { formatDateTime, readTime } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { ErrorState } from '../../ui/EmptyState'
import { Text } from '../../ui/Text'
import { inRow, S } from '../../ui/theme'

/** Labels of the service's status values. */
const STATUS: Record<string, string> = { reserved: '处理中', settled: '完成', done: '完成' }

/** The service sends UTC times. */
const localTime = (text?: string) => formatDateTime(new Date(readTime(text)))

type Props = {
  /** Null if it couldn't be loaded. */
  ledger: GasLedger | null
  onRetry: () => void
}

/** Lists the top-ups and the paid fees. */
export function LedgerCard({ ledger, onRetry }: Props) {
  const t = useT()
  // A null ledger and missing lists both become empty arrays, so the code below can map them
  // unchecked.
  const { deposits = [], orders = [] } = ledger ?? {}
  // A null ledger has no rows either, so without the first check the error and its retry button
  // would never appear.
  if (ledger && deposits.length + orders.length === 0) return null

  return (
    <View style={S.card}>
      <Text style={S.heading}>{t('明细')}</Text>
      {!ledger && <ErrorState onRetry={onRetry} />}
      {deposits.map(({ id, chain, token_symbol, amount_usd, created_at }, index) => (
        <Entry
          key={`deposit ${id ?? index}`}
          title={`${t('充值')} · ${token_symbol} (${networkName(chain)})`}
          detail={localTime(created_at)}
          figure={`+${formatDollars(Number(amount_usd) || 0)}`}
          isGain
        />
      ))}
      {orders.map(({ id, biz, chain, mode, status, charge_usd, created_at }, index) => {
        // A missing or unreadable charge counts as 0. The minus sign starts at one cent: 0.25 gets
        // it, 0.004 doesn't.
        const charged = Number(charge_usd) || 0
        const free = mode === 'free' ? ` (${t('免费')})` : ''
        // A status without a label is shown as the service sent it.
        return (
          <Entry
            key={`order ${id ?? index}`}
            title={`${t(biz === 'recharge' ? '充值垫付' : '代付')} · ${networkName(chain)}${free}`}
            detail={`${localTime(created_at)} · ${t(STATUS[status ?? ''] ?? status ?? '')}`}
            figure={(charged >= 0.01 ? '-' : '') + formatCostDollars(charged)}
          />
        )
      })}
    </View>
  )
}

type EntryProps = { title: string; detail: string; figure: string; isGain?: boolean }

/**
 * The texts take the remaining width and wrap, so a long title doesn't push the figure out of the
 * row.
 */
const Entry = ({ title, detail, figure, isGain }: EntryProps) => (
  <View style={{ ...inRow, gap: 12, paddingTop: 14 }}>
    <View style={{ flex: 1, gap: 3 }}>
      <Text style={{ fontSize: 14 }}>{title}</Text>
      <Text style={S.small}>{detail}</Text>
    </View>
    <Text style={[S.name, isGain && S.green]}>{figure}</Text>
  </View>
)
