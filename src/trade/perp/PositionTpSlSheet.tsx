/*
 * Lets the user type a take-profit and a stop-loss price for one position and submits them
 * together. The typed texts live here and are turned into numbers only on submit, while
 * `useExchangeAction` runs the request and reports through `running`, which locks the fields and
 * the closing of the sheet.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { amountChars } from '../../format/amounts'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { Sheet } from '../../ui/Sheet'
import { osdexTrigger } from '../exchange/orders'
import type { PerpPosition } from '../exchange/records'
import { KV } from './cells'
import { numberOf } from './order'
import { priceText } from './priceText'
import { TpSlPrices } from './TpSlFields'
import { useExchangeAction } from './useExchangeAction'

type Props = {
  visible: boolean
  position: PerpPosition
  onClose: () => void
  reload: () => void
}

export function PositionTpSlSheet({ visible, position, onClose, reload }: Props) {
  const t = useT()
  const { write, running } = useExchangeAction(reload)
  const [typed, setTyped] = useState({ takeProfit: '', stopLoss: '' })
  const { symbol, side: posSide, entryPx, markPx } = position

  async function submit() {
    const tp = numberOf(typed.takeProfit)
    const sl = numberOf(typed.stopLoss)
    // One price is enough. Written as a negated comparison so that NaN, which is never greater
    // than 0, counts as not entered.
    if (!(tp > 0 || sl > 0)) return void showMessage(t('请至少填写止盈或止损'))
    // Closing and the success message come after the awaited request, so if it throws, the sheet
    // stays open with the typed prices.
    await write('guard', '提交失败', async () => {
      await osdexTrigger({ symbol, posSide, tp, sl })
      onClose()
      void showMessage(t('已提交'), symbol)
    })
  }

  return (
    <Sheet
      visible={visible}
      onClose={running ? () => {} : onClose}
      title={t('止盈/止损')}
      contextLabel={symbol}
      cta={t('确认')}
      ctaLoading={!!running}
      onCta={submit}
    >
      <View style={{ marginBottom: 12 }}>
        <TpSlPrices
          names={{ takeProfit: t('止盈价'), stopLoss: t('止损价') }}
          field={(name) => ({
            value: typed[name],
            onChange: (text) => setTyped({ ...typed, [name]: amountChars(text) }),
          })}
          editable={!running}
        />
      </View>
      <KV label={t('开仓价')} value={priceText(symbol, entryPx)} />
      <KV label={t('标记价')} value={priceText(symbol, markPx)} />
    </Sheet>
  )
}
