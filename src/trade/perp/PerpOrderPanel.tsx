/*
 * Renders the order form and leads a pressed long or short button to the confirmation sheet. The
 * form hook passed in as `form` owns the order, its limits and the setters; this component keeps
 * just which sheet is showing and the order waiting for confirmation. A press runs through a fixed
 * chain: signer, login, the form's own checks, a warning for a price far from the market, then
 * confirmation. Nothing is sent from here, as ConfirmOrderSheet receives the finished plan.
 */
import { useState } from 'react'
import { Keyboard, Pressable, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { formatDollars, formatFixed, formatNumber } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { Icon } from '../../ui/Icon'
import { Sheet } from '../../ui/Sheet'
import { Segmented } from '../../ui/segments'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import { ConfirmOrderSheet } from './ConfirmOrderSheet'
import { KV } from './cells'
import { LeverageSheet } from './LeverageSheet'
import { NumberField } from './NumberField'
import { directionOf, isFarFromMarket, type OrderPlan, type OrderType, type Side } from './order'
import { asTyped, priceText, seenPrice } from './priceText'
import { ctxOrNull } from './signer'
import { TpSlFields } from './TpSlFields'
import { TradeSlider } from './TradeSlider'
import type { OrderForm } from './useOrderForm'

/**
 * `label` is the short text on the button in the form, `name` the longer one in the list of order
 * types. Both are translation keys and go through `t` when shown.
 */
const TYPES: { key: OrderType; label: string; name: string }[] = [
  { key: 'limit', label: '限价', name: '限价' },
  { key: 'market', label: '市价', name: '市价' },
  { key: 'twap', label: '拆单', name: '拆单(TWAP)' },
]

/**
 * Button texts for opening orders. For closing orders, `directionOf` supplies the text instead.
 */
const OPENS = { long: '开多', short: '开空' }

type Props = {
  form: OrderForm
  /**
   * While this is undefined, the price field shows 0.0 and the warning texts are built from an
   * undefined mark price.
   */
  markPx?: number
  /** The exchange sends no updates. */
  isOld: boolean
  isLoggedIn: boolean
  onNeedLogin: () => void
  /**
   * Reached from two places: the form's check of an order and the confirmation sheet.
   */
  onTopUp: () => void
  reload: () => void
}

/** The order form. A second sheet asks for confirmation before an order is sent. */
export function PerpOrderPanel({ form, markPx, isOld, isLoggedIn, reload, ...props }: Props) {
  const t = useT()
  const openOnboarding = useSession((session) => session.openOnboarding)
  // One value for all three sheets, so at most one of them is visible and `close` works for each.
  const [sheet, setSheet] = useState<'type' | 'leverage' | 'confirm' | null>(null)
  // Kept apart from `sheet`, because closing the confirmation only resets `sheet`. The plan stays,
  // so ConfirmOrderSheet remains mounted with `visible` false until the next press replaces the
  // plan.
  const [orderToConfirm, setOrderToConfirm] = useState<OrderPlan | null>(null)
  const { order, field, maxQty, available } = form
  // `closes` switches the whole form: the chosen segment, the texts of both buttons, the rows of
  // figures and whether TP/SL can be set.
  const { symbol, type, leverage, reduceOnly: closes } = order
  // Null means the maximum isn't known and shows as '--', unlike a real 0. Quantities below 1 are
  // formatted with 6 digits instead of 2, since a maximum such as 0.0042 would otherwise lose the
  // digits that matter.
  const maxText = maxQty === null ? '--' : `${formatNumber(maxQty, maxQty < 1 ? 6 : 2)} ${symbol}`
  const close = () => setSheet(null)

  // Each check returns early, so a later one can rely on those before it. The side is stored in
  // the form first, and so stays chosen even if a check then stops the order.
  async function press(side: Side) {
    Keyboard.dismiss()
    form.setSide(side)
    // Comes before the login check: without a signer context the user is sent to onboarding, and
    // `onNeedLogin` isn't called.
    if (!ctxOrNull()) return openOnboarding('create')
    if (!isLoggedIn) return props.onNeedLogin()
    // The empty field shows the mark price, so it counts as entered.
    const price = order.price || (type === 'limit' ? seenPrice(symbol, markPx) : 0)
    // `order` is the value from this render and doesn't yet contain the side just set, so side and
    // price are put into a copy. Passing `order` on would check and confirm the previous side.
    const next = { ...order, side, price }
    // The limit is asked for the pressed side, not for the side the form had before. A refusal
    // ends the press without opening the confirmation.
    if (!form.accepts(next, form.limitFor(side), props.onTopUp)) return
    const prices = { mark: priceText(symbol, markPx), input: asTyped(next.price) }
    const warning = fmtT(t('当前标记价 {mark},你输入的是 {input}'), prices)
    // The dialog is awaited only if the price is far from the market, because `||` skips it
    // otherwise. Declining leaves both states untouched, so no sheet opens.
    if (
      !isFarFromMarket(next, markPx) ||
      (await askToConfirm(t('委托价格偏离市价较多'), warning, t('继续')))
    ) {
      // The sheet gets this plan rather than the live form, so what was checked above is also what
      // is confirmed.
      setOrderToConfirm(next)
      setSheet('confirm')
    }
  }

  // The empty price field shows the mark price that `press` fills in, so placeholder and order
  // must stay in step. TP/SL fields appear only for opening limit and market orders. In the
  // figures, `|| null` turns a margin or fee of 0 into null before formatting. The leverage sheet
  // gets 0 where the available amount is null.
  return (
    <View style={styles.panel}>
      <Segmented
        height={42}
        value={closes ? 'close' : 'open'}
        onChange={(mode) => form.setReduceOnly(mode === 'close')}
        options={[
          { key: 'open', label: t('开仓') },
          { key: 'close', label: t('平仓') },
        ]}
      />
      <View style={[styles.row, { flexWrap: 'wrap' }]}>
        <Choice
          text={t(TYPES.find(({ key }) => key === type)?.label ?? '')}
          onPress={() => setSheet('type')}
        />
        <Choice text={t('全仓')} figure={`${leverage}x`} onPress={() => setSheet('leverage')} />
      </View>

      {type === 'limit' && (
        <View style={styles.stepper}>
          <Step name={t('降低价格')} sign="−" onPress={() => form.stepPrice(-1)} />
          <NumberField
            name={t('委托价格')}
            placeholder={markPx ? priceText(symbol, markPx) : '0.0'}
            {...field('price')}
            testID="perp-price"
            style={{ flex: 1 }}
          />
          <Step name={t('提高价格')} sign="+" onPress={() => form.stepPrice(1)} />
        </View>
      )}
      {type === 'twap' && (
        <View style={styles.row}>
          <NumberField
            labelled
            name={t('时长(分钟)')}
            placeholder="30"
            {...field('minutes')}
            style={{ flex: 1 }}
          />
          <NumberField
            labelled
            name={t('份数')}
            placeholder="6"
            {...field('slices')}
            style={{ flex: 1 }}
          />
        </View>
      )}
      <NumberField name={t('数量')} {...field('qty')} unit={symbol} testID="perp-qty" />
      <TradeSlider
        name={t('数量')}
        value={form.percent}
        onChange={form.fillPart}
        snaps={[0, 25, 50, 75, 100]}
        snapOnly
      />
      {!closes && type !== 'twap' && (
        <TpSlFields on={form.hasTpSl} onToggle={form.setHasTpSl} field={field} />
      )}

      <View>
        <KV
          label={t('可用')}
          value={available === null ? '--' : `${formatNumber(available, 2)} USDC`}
        />
        {closes ? (
          <KV label={t('可平')} value={isLoggedIn ? maxText : '--'} />
        ) : (
          <>
            <KV
              isLong
              label={t('成本 / 最大')}
              value={isLoggedIn ? `${formatFixed(form.margin, 2)} / ${maxText}` : '--'}
            />
            <KV label={t('保证金')} value={formatDollars(form.margin || null)} />
            <KV label={t('预估手续费')} value={formatDollars(form.fee || null)} />
          </>
        )}
      </View>
      {(['long', 'short'] as const).map((side) => (
        <GradientButton
          key={side}
          height={46}
          tone={side === 'long' ? 'buy' : 'sell'}
          label={`${t(closes ? directionOf({ side, reduceOnly: true }) : OPENS[side])} ${symbol}`}
          disabled={!symbol}
          onPress={() => press(side)}
        />
      ))}

      <Sheet visible={sheet === 'type'} onClose={close} title={t('订单类型')}>
        {TYPES.map(({ key, name }) => (
          <Pressable
            key={key}
            role="radio"
            aria-checked={key === type}
            onPress={() => {
              // Takes effect at once in the form; there is no separate step to apply the choice.
              form.setType(key)
              close()
            }}
            style={styles.type}
          >
            <Text
              style={[styles.typeName, key === type && { color: tc.btnBlue, fontWeight: '700' }]}
            >
              {t(name)}
            </Text>
            {key === type && <Icon name="check" size={20} color={tc.link} />}
          </Pressable>
        ))}
      </Sheet>
      <LeverageSheet
        visible={sheet === 'leverage'}
        onClose={close}
        leverage={leverage}
        onChange={form.setLeverage}
        cap={form.cap}
        available={available ?? 0}
      />
      {orderToConfirm && (
        <ConfirmOrderSheet
          visible={sheet === 'confirm'}
          order={orderToConfirm}
          markPx={markPx}
          isOld={isOld}
          onClose={close}
          onPlaced={form.clear}
          reload={reload}
          onTopUp={props.onTopUp}
        />
      )}
    </View>
  )
}

type ChoiceProps = {
  text: string
  /** Never truncated, unlike the text. */
  figure?: string
  onPress: () => void
}

/**
 * In a narrow row only the text gives way: it has `flexShrink: 1`, while the figure keeps React
 * Native's default of 0. A leverage such as 20x therefore stays readable.
 */
function Choice({ text, figure, onPress }: ChoiceProps) {
  return (
    <Touch onPress={onPress} style={[styles.choice, { backgroundColor: tc.stepBg }]}>
      <OneLine fit={0.75} style={[styles.choiceText, { flexShrink: 1 }]}>
        {text}
      </OneLine>
      {!!figure && <Text style={[styles.choiceText, { color: tc.btnBlue }]}>{figure}</Text>}
      <Icon name="chevron-down" size={12} color={tc.sub} />
    </Touch>
  )
}

/**
 * The sign is only for the eye. `name` becomes the accessible label, as a bare minus or plus
 * wouldn't tell a screen reader what changes.
 */
function Step({ name, sign, onPress }: { name: string; sign: string; onPress: () => void }) {
  return (
    <Touch aria-label={name} onPress={onPress} style={styles.step}>
      <Text style={{ fontSize: 20, color: tc.btnBlue }}>{sign}</Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  panel: { gap: 10 },
  row: { flexDirection: 'row', gap: 6 },
  /** Two fit side by side if their texts are short. */
  choice: {
    ...inRow,
    flexGrow: 1,
    maxWidth: '100%',
    height: 38,
    justifyContent: 'space-between',
    gap: 4,
    paddingHorizontal: 7,
    borderRadius: TR.radius.sm,
  },
  choiceText: { fontSize: 12, fontWeight: '600' },
  stepper: { ...inRow, borderRadius: TR.radius.sm, backgroundColor: tc.stepBg },
  step: { ...centred, width: 30, height: 44 },
  type: { ...inRow, justifyContent: 'space-between', minHeight: 50 },
  typeName: { fontSize: 16 },
})
