/*
 * Turns perpetual fills into ruled rows, or shows an empty state when there are none. Rows keep
 * the order of the input, and the fill's id is the React key.
 */
import { formatFixed, formatNumber, signed } from '../../format/figures'
import { formatDateTime } from '../../format/times'
import { fmtT, useT } from '../../i18n/i18n'
import { Gain } from '../../social/kit/Gain'
import { EmptyState } from '../../ui/EmptyState'
import { ItemRow, ruled } from '../../ui/ItemRow'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import type { PerpFill } from '../exchange/records'
import { priceText } from './priceText'

export function FillsList({ fills }: { fills: PerpFill[] }) {
  const t = useT()
  if (!fills.length) return <EmptyState text={t('暂无成交')} />
  return fills.map(({ id, symbol, side, qty, price, fee, ts, realizedPnl, liq }) => {
    // A zero fee becomes false here and the filter below drops it, so no empty separator is left
    // between price and time.
    const about = [
      `${formatNumber(qty, 6)} @ ${priceText(symbol, price)}`,
      !!fee && fmtT(t('手续费 {fee}'), { fee: formatFixed(fee, 2) }),
      formatDateTime(new Date(ts)),
    ]
    // A realized gain of zero shows no figure at all, and the forced-close mark depends on liq.
    return (
      <ItemRow
        key={id}
        title={`${symbol} · ${t(side === 'buy' ? '买入' : '卖出')}`}
        marks={liq && <Text style={S.red}>{t('强制平仓')}</Text>}
        about={about.filter(Boolean).join(' · ')}
        lines={2}
        style={ruled}
      >
        {!!realizedPnl && <Gain text={signed(realizedPnl)} style={{ fontWeight: '700' }} />}
      </ItemRow>
    )
  })
}
