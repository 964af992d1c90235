/*
 * Shows a finished order for a last check and places it on confirmation. The order comes in
 * complete and isn't edited here; costOf combines it with the mark price and the exchange's
 * preview to give the estimated value, margin and fee. Orders that only reduce a position use
 * other titles and leave out leverage, margin and fee.
 */
import { formatDollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { KV } from './cells'
import { costOf, directionOf, type OrderPlan } from './order'
import { asTyped } from './priceText'
import { usePlaceOrder } from './usePlaceOrder'
import { usePreview } from './usePreview'

type Props = {
  visible: boolean
  /** The order as it will be sent. */
  order: OrderPlan
  /**
   * Undefined while no price is known; costOf then calculates with 0.
   */
  markPx?: number
  /** The exchange sends no updates, so the price may be outdated. */
  isOld: boolean
  onClose: () => void
  onPlaced: () => void
  reload: () => void
  onTopUp: () => void
}

/**
 * Keys for t(), which translates them when the sheet renders.
 */
const TYPE_NAMES = { limit: '限价', market: '市价', twap: '拆单' }

export function ConfirmOrderSheet({
  visible,
  order,
  markPx,
  isOld,
  onClose,
  onPlaced,
  reload,
  onTopUp,
}: Props) {
  const t = useT()
  const { place, isPlacing } = usePlaceOrder(reload, onTopUp)
  const { symbol, side, type, qty, price, leverage, reduceOnly, takeProfit, stopLoss } = order
  const isLimit = type === 'limit'
  // Wanted only while the sheet is visible and the order can open a position. A reduce-only order
  // shows neither margin nor fee.
  const preview = usePreview(visible && !reduceOnly, order)
  const { notional, margin, fee } = costOf(order, markPx ?? 0, preview)
  // An order that closes a position has no leverage of its own.
  const terms = (what: string) => (reduceOnly ? what : `${what} · ${leverage}x`)
  // A trigger of 0 means that none is set. With only a take profit, the row shows its price, a
  // slash and a dash.
  const triggerText = (trigger: number) => (trigger > 0 ? asTyped(trigger) : '—')

  // The sheet closes whether or not the order was placed, but onPlaced runs only after a success,
  // and after onClose. A parent can therefore rely on the sheet having been told to close first.
  async function submit() {
    const isPlaced = await place(order)
    onClose()
    if (isPlaced) onPlaced()
  }

  // Closing is blocked while the order is being placed. The warning about outdated prices is left
  // out for limit orders, because their price is part of the order and doesn't follow the market.
  return (
    <Sheet
      visible={visible}
      onClose={isPlacing ? () => {} : onClose}
      title={t(reduceOnly ? '确认平仓' : '确认开仓')}
      contextLabel={terms(symbol)}
      cta={t(reduceOnly ? '确认平仓(Face ID)' : '确认开仓(Face ID)')}
      ctaTone={side === 'long' ? 'buy' : 'sell'}
      ctaLoading={isPlacing}
      onCta={submit}
    >
      <KV
        label={t('方向')}
        value={terms(t(directionOf(order)))}
        color={side === 'long' ? tc.buy : tc.sell}
      />
      <KV label={t('类型')} value={t(TYPE_NAMES[type])} />
      <KV label={t('数量')} value={`${asTyped(qty)} ${symbol}`} />
      <KV
        label={t(isLimit ? '委托价格' : '价格')}
        value={isLimit ? `${asTyped(price)} USDC` : t('市价')}
      />
      {type === 'twap' && (
        <KV
          label={t('拆单')}
          value={fmtT(t('{m}分钟 · {n}份'), { m: order.minutes, n: order.slices })}
        />
      )}
      <KV label={t('名义价值')} value={formatDollars(notional || null)} />
      {!reduceOnly && (
        <>
          <KV label={t('预估保证金')} value={formatDollars(margin || null)} />
          <KV label={t('预估手续费')} value={formatDollars(fee)} />
        </>
      )}
      {(takeProfit > 0 || stopLoss > 0) && (
        <KV
          label={t('止盈/止损')}
          value={`${triggerText(takeProfit)} / ${triggerText(stopLoss)}`}
        />
      )}
      {isOld && !isLimit && (
        <Text style={{ fontSize: 12, lineHeight: 17, marginTop: 6, color: tc.sell }}>
          {t('行情已中断,实际成交价可能与显示的不同。')}
        </Text>
      )}
    </Sheet>
  )
}
