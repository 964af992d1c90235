/*
 * Takes an order for one perpetual market from entry to placement in a single sheet. useOrderEntry
 * holds the inputs and builds the order; the polled mark price and the exchange's preview go into
 * costOf, which gives the figures at the foot. On submit a signer must exist, then the form must
 * accept the order, and only then is it placed. If a top-up is needed, goToAccount leads to the
 * trade tab and takes the symbol and quantity along.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { formatDollars } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { CheckRow } from '../../ui/CheckRow'
import { Sheet } from '../../ui/Sheet'
import { Segmented } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { usePoll } from '../../ui/usePoll'
import { FieldLabel } from '../../ui/walletKit'
import { Chips } from '../Chips'
import { osdexFillsMe, osdexOrdersMe } from '../exchange/account'
import { osdexMark } from '../exchange/markets'
import type { PerpSymbol } from '../exchange/records'
import { KV } from './cells'
import { NumberField } from './NumberField'
import { costOf, directionOf, leverageSteps, openableOf, type Side } from './order'
import { priceText } from './priceText'
import { ctxOrNull } from './signer'
import { TpSlFields } from './TpSlFields'
import { useOrderEntry } from './useOrderEntry'
import { usePlaceOrder } from './usePlaceOrder'
import { usePreview } from './usePreview'

/**
 * Candidates for the leverage chips; leverageSteps turns them into the chips shown, given the
 * form's current cap.
 */
const STEPS = [1, 2, 3, 5, 10, 20, 25, 50]

type Props = {
  visible: boolean
  market: PerpSymbol
  /**
   * The side the form starts with, long if left out. The user can still switch it.
   */
  firstSide?: Side
  onClose: () => void
}

/** An order form for perpetuals outside of the trade tab. */
export function ContractOrderSheet(props: Props) {
  const { visible, market, firstSide = 'long', onClose } = props
  const t = useT()
  const { navigate } = useNavigation()
  const openOnboarding = useSession((session) => session.openOnboarding)
  const { symbol } = market
  // 0 means that no price is known yet. The poll stores only prices above 0, so an empty quote
  // never replaces the last good one.
  const [markPx, setMarkPx] = useState(0)
  const form = useOrderEntry(market, markPx, { side: firstSide, type: 'market', leverage: 10 })
  // field looks up one input by name. Its result is spread into the NumberFields, and goToAccount
  // reads the quantity's text from it.
  const { order, field } = form
  const { side, type, leverage, reduceOnly } = order
  // This sheet shows no positions or orders that would need a reload, so the first callback is
  // empty. goToAccount can be passed before its definition because function declarations are
  // hoisted.
  const { place, isPlacing } = usePlaceOrder(() => {}, goToAccount)

  // Both polls get null instead of the symbol while the sheet is hidden.
  usePoll(
    visible ? symbol : null,
    2000,
    () => osdexMark(symbol),
    (mark) => mark.markPx > 0 && setMarkPx(mark.markPx),
  )

  // If the response to an order is lost, these lists show whether it was accepted.
  usePoll(
    visible ? symbol : null,
    8000,
    () => Promise.all([osdexOrdersMe(), osdexFillsMe()]),
    () => {},
  )

  // Left out for reduce-only orders, for which the foot shows no margin either.
  const preview = usePreview(visible && !reduceOnly, order)
  // Hands the preview back to the form that supplied the order. This happens on each render and
  // has to come before the chips below read form.cap.
  form.noteCap(preview)
  const { notional, margin, fee } = costOf(order, markPx, preview)

  // Serves as the way to a top-up both for the form's check and for usePlaceOrder. The sheet
  // closes before the navigation, so it doesn't stay open over the trade tab.
  function goToAccount() {
    onClose()
    const perpOrder = { symbol, qty: field('qty').value }
    // The timestamp makes the params differ between two calls with the same symbol and quantity,
    // so the target screen can tell a repeated request from the previous one.
    const params = { seg: 'perp', topUp: true, perpOrder, _ts: Date.now() } as const
    navigate('Tabs', { screen: 'trade', params })
  }

  async function submit() {
    // Comes before the check of the form, so a user who has nothing to sign with goes to
    // onboarding even if the fields are still empty.
    if (!ctxOrNull()) {
      onClose()
      return openOnboarding('create')
    }
    // The form judges the order against what openableOf derives from the mark price and the
    // preview. If it declines, nothing is sent.
    if (!form.accepts(order, openableOf(order, markPx, preview), goToAccount)) return
    // After a failure this line leaves the sheet open, so the entries remain for another try.
    if (await place(order)) onClose()
  }

  // While an order is being placed, the sheet can't be closed and the form ignores touches, so the
  // inputs keep matching the order that was sent. Totals of 0 are passed on as null, as no figure
  // rather than an amount. The price input exists only for limit orders, and the take-profit and
  // stop-loss inputs disappear for reduce-only ones.
  return (
    <Sheet
      visible={visible}
      onClose={isPlacing ? () => {} : onClose}
      title={symbol}
      contextLabel={t('永续')}
      scroll
      foot={
        <View style={styles.foot}>
          <KV label={t('名义价值')} value={formatDollars(notional || null)} />
          <KV label={t('预估保证金')} value={formatDollars(reduceOnly ? null : margin || null)} />
          <KV label={t('预估手续费')} value={formatDollars(fee)} />
        </View>
      }
      cta={`${t(reduceOnly ? directionOf(order) : side === 'long' ? '开多' : '开空')} ${symbol}`}
      ctaTone={side === 'long' ? 'buy' : 'sell'}
      ctaLoading={isPlacing}
      onCta={submit}
    >
      <View style={[styles.form, isPlacing && { pointerEvents: 'none' }]}>
        <Segmented
          value={side}
          onChange={form.setSide}
          color={side === 'long' ? tc.buy : tc.sell}
          options={[
            { key: 'long', label: t('做多') },
            { key: 'short', label: t('做空') },
          ]}
        />
        <Segmented
          value={type}
          onChange={form.setType}
          height={40}
          options={[
            { key: 'market', label: t('市价') },
            { key: 'limit', label: t('限价') },
          ]}
        />
        <KV label={t('标记价')} value={priceText(symbol, markPx)} />
        {type === 'limit' && <NumberField name={t('委托价格')} unit="USDC" {...field('price')} />}
        <NumberField name={t('数量')} unit={symbol} {...field('qty')} testID="contract-qty" />
        <View>
          <FieldLabel>{`${t('杠杆')} · ${leverage}x`}</FieldLabel>
          <Chips
            wraps
            style={{ marginVertical: 0 }}
            chips={leverageSteps(STEPS, form.cap).map((step) => ({
              label: `${step}x`,
              on: step === leverage,
              onPress: () => form.setLeverage(step),
            }))}
          />
        </View>
        <CheckRow label={t('只减仓')} on={reduceOnly} onToggle={form.setReduceOnly} />
        {!reduceOnly && <TpSlFields on={form.hasTpSl} onToggle={form.setHasTpSl} field={field} />}
        <Text style={styles.note}>
          {t('合约交易由 OSDEX 撮合,非托管自签名。杠杆交易风险较高,请谨慎。')}
        </Text>
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  form: { gap: 12 },
  foot: { paddingTop: 8 },
  note: { fontSize: 12, lineHeight: 17, color: tc.sub },
})
