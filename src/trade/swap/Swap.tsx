/*
 * Lays out the swap form and connects its parts to the single swap object from useSwap. Keys,
 * quick amounts and taps on the cards go into that object, and the cards, sheets and button draw
 * what it returns. The state kept here is only about the screen: which picker is open and whether
 * the hint shows. The review sheet and the result overlay get no flag from here, because they read
 * from the swap object whether to appear.
 */
import { useEffect, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { Icon } from '../../ui/Icon'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { disc, inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { ActionButton } from './ActionButton'
import type { Key } from './amountEntry'
import { NumKeypad } from './NumKeypad'
import { QuickAmounts } from './QuickAmounts'
import { ResultOverlay } from './ResultOverlay'
import { ReviewSheet } from './ReviewSheet'
import { amountFigure } from './rateText'
import { percentOf, SlippageSheet } from './SlippageSheet'
import { SwapCard } from './SwapCard'
import { SwapTokenPicker } from './SwapTokenPicker'
import { type Half, useSwap } from './useSwap'

const HINT_MS = 2000

export function Swap() {
  const t = useT()
  const params = useParams('trade')
  const swap = useSwap(params)
  // The half whose token is being chosen. Null keeps the picker closed, so one picker serves both
  // cards.
  const [picking, setPicking] = useState<Half | null>(null)
  const [choosesSlippage, setChoosesSlippage] = useState(false)
  // Time of the last refused key, or 0 when there is no hint. It is a time and not a flag, so that
  // another refused key changes the value and runs the effect again.
  const [fullSince, setFullSince] = useState(0)

  useEffect(() => {
    if (!fullSince) return
    // The cleanup cancels the earlier timer, so the hint stays for the full time after the last
    // refused key: refused at 0 s and at 1.5 s, it goes away at 3.5 s.
    const timer = setTimeout(() => setFullSince(0), HINT_MS)
    return () => clearTimeout(timer)
  }, [fullSince])

  const { pay, receive, typed, route } = swap
  // Tells which amount the user types. If it is the received one, its card shows the typed text as
  // it is; otherwise it shows the estimate of the route, or the figure for 0 while there is no
  // route.
  const receives = typed.half === 'receive'
  // On small screens the rest of the form is below the amounts.
  const form = useRef<ScrollView>(null)
  // Brings the amounts back into view, so that the user sees what a key or a quick amount changes.
  const showAmounts = () => form.current?.scrollTo({ y: 0 })
  // The keypad and the quick amounts are memoised. Their callbacks must stay the same functions
  // between renders, or each render of this screen would render all the keys again.
  const { press, fill } = useStableCallbacks({
    press(key: Key) {
      showAmounts()
      // A falsy result means that the key was refused, which starts the hint about decimals.
      if (!swap.press(key)) setFullSince(Date.now())
    },
    fill(amount: string) {
      showAmounts()
      swap.fill(amount)
    },
  })

  return (
    <View style={styles.screen}>
      <ScrollView ref={form} style={{ flex: 1 }} contentContainerStyle={styles.form}>
        <SwapCard
          label={t('支付')}
          side={pay}
          balance={swap.payBalance}
          amount={swap.amount}
          active={!receives}
          onActivate={() => swap.activate('pay')}
          onPick={() => setPicking('pay')}
          testID="swap-pay"
        >
          {swap.shortage === 'token' && (
            <Text style={{ fontSize: 13, color: tc.sell }}>{t('余额不足')}</Text>
          )}
        </SwapCard>
        <Touch
          aria-label={t('交换方向')}
          disabled={!swap.canFlip}
          onPress={swap.flip}
          style={[styles.flip, { backgroundColor: tc.surface, borderColor: tc.pageBg }]}
        >
          <Icon name="swap" size={20} color={swap.canFlip ? tc.link : tc.faint} />
        </Touch>
        <SwapCard
          label={receives ? t('接收') : t('接收(预估)')}
          side={receive}
          balance={swap.receiveBalance}
          amount={receives ? typed.receive : amountFigure(route?.amountOutReadable ?? 0)}
          active={receives}
          onActivate={() => swap.activate('receive')}
          onPick={() => setPicking('receive')}
          testID="swap-receive"
        />

        <QuickAmounts symbol={pay.token?.symbol} spendable={swap.spendable} onFill={fill} />
        <View style={styles.row}>
          <Text style={{ color: tc.sub }}>{t('汇率')}</Text>
          <OneLine style={styles.value}>{swap.price ?? '—'}</OneLine>
        </View>
        <Touch hitSlop={5} style={styles.row} onPress={() => setChoosesSlippage(true)}>
          <Text style={{ color: tc.sub }}>{t('滑点')}</Text>
          <View style={styles.slippage}>
            <Text style={{ color: tc.btnBlue, fontWeight: '600' }}>
              {percentOf(swap.slippageBps)}
            </Text>
            <Icon name="chevron-right" size={16} color={tc.btnBlue} />
          </View>
        </Touch>
      </ScrollView>

      <View style={styles.bottom}>
        <NumKeypad onKey={press} />
        <Text style={[styles.hint, { color: tc.sub }]}>
          {fullSince ? t('最多支持 8 位小数') : ''}
        </Text>
        <ActionButton swap={swap} />
      </View>

      <SwapTokenPicker half={picking} swap={swap} onClose={() => setPicking(null)} />
      <SlippageSheet
        visible={choosesSlippage}
        value={swap.slippageBps}
        onPick={(bps) => {
          // The sheet doesn't close after a choice, so both steps are done here.
          swap.setSlippageBps(bps)
          setChoosesSlippage(false)
        }}
        onClose={() => setChoosesSlippage(false)}
      />
      <ReviewSheet swap={swap} />
      <ResultOverlay swap={swap} />
    </View>
  )
}

/**
 * The negative margins of the flip button let both cards reach 14 points under it, and its zIndex
 * draws it above the card that follows.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: tc.pageBg },
  form: { paddingHorizontal: 16, paddingTop: 10, paddingBottom: 8 },
  flip: { ...disc(40), alignSelf: 'center', marginVertical: -14, zIndex: 1, borderWidth: 3 },
  row: { ...inRow, justifyContent: 'space-between', gap: 12, minHeight: 34 },
  value: { flexShrink: 1, fontWeight: '600', color: tc.text },
  slippage: { ...inRow, gap: 2 },
  bottom: { paddingHorizontal: 16, paddingBottom: 18 },
  // Always takes up space, so that the keys never move.
  hint: { fontSize: 13, lineHeight: 18, height: 18, textAlign: 'center' },
})
