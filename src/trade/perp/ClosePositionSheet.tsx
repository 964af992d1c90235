/*
 * Lets the user close all or part of a perpetual position at market price. The amount comes from a
 * share chip or from typed text, and percent decides which of the two counts. The estimates on the
 * sheet are derived from that amount, and submit checks it before closePosition runs inside the
 * exchange action.
 */
import { useState } from 'react'
import { amountChars } from '../../format/amounts'
import { formatDollars, formatNumber, signed } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { gainColor } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { Chips } from '../Chips'
import type { PerpPosition } from '../exchange/records'
import { KV } from './cells'
import { closePosition, closingQty } from './closePosition'
import { NumberField } from './NumberField'
import { numberOf, partOf } from './order'
import { priceText } from './priceText'
import { useExchangeAction } from './useExchangeAction'

const SHARES = [25, 50, 75, 100]

type Props = {
  visible: boolean
  position: PerpPosition
  onClose: () => void
  reload: () => void
}

export function ClosePositionSheet({ visible, position, onClose, reload }: Props) {
  const t = useT()
  const { write, running } = useExchangeAction(reload)
  // A number is the share chosen by a chip; null means that the typed text counts. It starts at
  // 100, so confirming at once closes the whole position.
  const [percent, setPercent] = useState<number | null>(100)
  const [typed, setTyped] = useState('')
  const { symbol, side, qty: positionQty, markPx, unrealizedPnl } = position
  const text = percent === null ? typed : partOf(positionQty, percent)
  // A full close takes the position's own quantity instead of reading it back from the field's
  // text, so rounding in the text can't leave a remainder open.
  const qty = percent === 100 ? positionQty : numberOf(text)
  // Profit in proportion to the closed part, capped at the whole position. With a gain of 80 on a
  // quantity of 4, closing 1 shows 80 × 0.25 = 20, and an entry of 10 still shows 80.
  const pnl = unrealizedPnl === null ? '--' : signed(unrealizedPnl * Math.min(1, qty / positionQty))

  async function submit() {
    // Negated so that NaN is refused together with zero and negative amounts.
    if (!(qty > 0)) return void showMessage(t('请输入有效数量'))
    // Null means that the amount is more than the position holds. Otherwise this result, not qty,
    // is what gets closed.
    const closing = closingQty(qty, positionQty)
    if (closing === null) return void showMessage(t('超出持仓数量'))
    await write('close', '平仓失败', async () => {
      // False means that the close was submitted but some take-profit or stop-loss orders remain,
      // so the message asks the user to cancel them by hand. If the call throws, the lines below
      // are skipped and the sheet stays open.
      const isTidy = await closePosition(position, closing)
      onClose()
      const leftover = t('部分止盈止损单未能自动撤销,请到委托中手动撤销')
      void showMessage(t('平仓已提交'), isTidy ? symbol : `${symbol}\n${leftover}`)
    })
  }

  return (
    <Sheet
      visible={visible}
      onClose={running ? () => {} : onClose}
      title={t('确认平仓')}
      contextLabel={symbol}
      cta={t('确认平仓')}
      ctaTone="sell"
      ctaLoading={!!running}
      onCta={submit}
    >
      <KV
        label={t('方向')}
        value={t(side === 'long' ? '平多' : '平空')}
        color={side === 'long' ? tc.buy : tc.sell}
      />
      <KV label={t('持仓数量')} value={`${formatNumber(positionQty, 6)} ${symbol}`} />
      <KV label={t('标记价')} value={priceText(symbol, markPx)} />
      <Chips
        style={{ marginBottom: 10 }}
        disabled={!!running}
        chips={SHARES.map((share) => ({
          label: `${share}%`,
          on: share === percent,
          onPress: () => setPercent(share),
        }))}
      />
      <NumberField
        name={t('数量')}
        value={text}
        onChange={(next) => {
          // Without this the field would keep showing the chip's share and ignore what is typed.
          setPercent(null)
          setTyped(amountChars(next))
        }}
        unit={symbol}
        editable={!running}
        testID="close-qty"
      />
      <KV label={t('预估名义价值')} value={formatDollars(qty * (markPx ?? 0) || null)} />
      <KV label={t('预估盈亏')} value={pnl === '--' ? pnl : `${pnl} USDC`} color={gainColor(pnl)} />
      <Text style={{ fontSize: 12, lineHeight: 17, marginTop: 6, color: tc.sub }}>
        {t('以市价平仓,实际成交价可能与标记价有差异。')}
      </Text>
    </Sheet>
  )
}
