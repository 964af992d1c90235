/*
 * Brings three kinds of open orders into one row shape and draws them with a single template. Each
 * row carries its own cancel call, which useExchangeAction runs while reporting the key of the row
 * in progress. That hook also receives reload.
 */
import { ActivityIndicator } from 'react-native'
import { formatNumber } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { EmptyState } from '../../ui/EmptyState'
import { ItemRow, ruled } from '../../ui/ItemRow'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { tc } from '../../ui/tradePalette'
import { osdexCancel, osdexCancelTrigger, osdexCancelTwap } from '../exchange/orders'
import type { PerpOrder, PerpTrigger, PerpTwap } from '../exchange/records'
import { directionOf } from './order'
import { asTyped } from './priceText'
import { useExchangeAction } from './useExchangeAction'

type Props = {
  /** Missing while it is loading, like the other lists. */
  orders?: PerpOrder[]
  triggers?: PerpTrigger[]
  twaps?: PerpTwap[]
  reload: () => void
}

/**
 * The key serves React and also marks the row being cancelled. Its prefix keeps ids of different
 * lists apart: order 7 is "o7" and trigger 7 is "g7". Empty strings in detail are dropped when the
 * row is drawn.
 */
type Row = { key: string; title: string[]; detail: string[]; cancel: () => Promise<unknown> }

/** Lists all open orders: limit, take-profit, stop-loss and TWAP orders. */
export function OpenOrdersList({ orders, triggers, twaps, reload }: Props) {
  const t = useT()
  const { write, running } = useExchangeAction(reload)

  // The side alone is not enough, because a reduce-only buy closes a short while a plain buy opens
  // a long.
  const direction = ({ side, reduceOnly }: PerpOrder | PerpTwap) =>
    t(directionOf({ side: side === 'buy' ? 'long' : 'short', reduceOnly }))
  // Lists that are still loading add no rows, so those that have arrived show at once. The order
  // is fixed: orders, then triggers, then TWAPs.
  const rows: Row[] = [
    ...(orders ?? []).map((order) => {
      // Without a price, or with a price of zero, the detail shows the quantity alone.
      const { id, symbol, type, qty, price, reduceOnly } = order
      return {
        key: `o${id}`,
        title: [symbol, direction(order)],
        detail: [
          t(type === 'limit' ? '限价' : '市价'),
          formatNumber(qty, 6) + (price ? ` @ ${asTyped(price)}` : ''),
          reduceOnly ? t('只减仓') : '',
        ],
        cancel: () => osdexCancel(id),
      }
    }),
    ...(triggers ?? []).map(({ id, symbol, kind, triggerPx, qty, orderId }) => ({
      key: `g${id}`,
      title: [symbol, t(kind === 'tp' ? '止盈' : '止损')],
      detail: [
        `${t('触发价')} ${asTyped(triggerPx)}`,
        qty ? formatNumber(qty, 6) : '',
        orderId ? t('属于未成交的限价单') : '',
      ],
      cancel: () => osdexCancelTrigger(id),
    })),
    ...(twaps ?? []).map((twap) => {
      // A TWAP over 60 minutes in 6 parts reads "60分钟 · 6份", followed by the filled quantity.
      const { id, symbol, qty, durationMin, slices, done } = twap
      return {
        key: `w${id}`,
        title: [symbol, direction(twap)],
        detail: [
          t('拆单'),
          formatNumber(qty, 6),
          fmtT(t('{m}分钟 · {n}份'), { m: durationMin, n: slices }),
          `${t('已成')} ${formatNumber(done, 6)}`,
        ],
        cancel: () => osdexCancelTwap(id),
      }
    }),
  ]

  // The empty state waits until all three lists are there. Before that nothing is drawn, so the
  // user isn't told there are no orders while some are still loading.
  if (!rows.length) return orders && triggers && twaps && <EmptyState text={t('暂无委托')} />
  // One running cancellation disables the buttons of all rows, but only its own row shows the
  // spinner.
  return rows.map(({ key, title, detail, cancel }) => (
    <ItemRow
      key={key}
      title={title.join(' · ')}
      about={detail.filter(Boolean).join(' · ')}
      lines={2}
      style={ruled}
    >
      <Touch
        disabled={!!running}
        onPress={() =>
          write(key, '取消失败', async () => {
            // The message follows once the request has succeeded. If it fails, the error skips the
            // message and goes to write, together with the failure title.
            await cancel()
            void showMessage(t('取消已提交'))
          })
        }
        style={{ minWidth: 56, alignItems: 'flex-end' }}
        hitSlop={14}
      >
        {running === key ? (
          <ActivityIndicator size="small" color={tc.sell} />
        ) : (
          <Text style={{ fontWeight: '700', color: tc.sell }}>{t('取消')}</Text>
        )}
      </Touch>
    </ItemRow>
  ))
}
