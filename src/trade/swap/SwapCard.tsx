/*
 * Draws one half of the swap as a card that makes itself the active one when tapped. It keeps no
 * state: the amount and the selection come in as props, and taps go out through onActivate and
 * onPick. The token pill and the chain line both call onPick, so they lead to the same picker.
 * These inner buttons take the touch before the card does, so choosing a token doesn't also
 * activate its half.
 */
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import type { SwapToken } from '../../api/wallet'
import { getChain } from '../../chains/catalogue'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { useBalanceFormat } from '../../wallet/TotalValue'
import { UnverifiedTag } from '../../wallet/UnverifiedTag'
import { isPositive } from './amountEntry'
import type { Side } from './pair'

/**
 * Also the width of the blank in a pill without a token, so the text starts at the same place with
 * and without a logo.
 */
const LOGO = 24

type Props = {
  /**
   * Screen readers hear it together with the amount, as the name of the radio button.
   */
  label: string
  side: Side
  balance: string
  /** The displayed amount. */
  amount: string
  /** The keypad changes this amount. */
  active: boolean
  /**
   * Called by the card and by the amount on it. The amount needs its own button, since the card is
   * hidden from screen readers as a control.
   */
  onActivate: () => void
  onPick: () => void
  /**
   * The parts add their own endings: 'swap-pay' gives 'swap-pay-balance', 'swap-pay-amount' and
   * 'swap-pay-token'.
   */
  testID: string
  /**
   * Appears below the amount, in the same column, such as the message about a balance that is too
   * low.
   */
  children?: ReactNode
}

/** One side of the swap: amount, token and chain. */
export function SwapCard({ label, side, balance, amount, active, testID, ...props }: Props) {
  const t = useT()
  const heldFigure = useBalanceFormat()
  // On a window lower than 600 points the card saves height: the vertical padding falls from 14 to
  // 8 and the gap between its rows from 6 to 2. The label also gets a narrower limit.
  const isShort = useWindowDimensions().height < 600
  return (
    // Not a button itself: screen readers have to reach the amount and the buttons inside.
    <Pressable
      accessible={false}
      focusable={false}
      onPress={props.onActivate}
      testID={testID}
      style={[
        styles.card,
        isShort && styles.short,
        { backgroundColor: tc.card, borderColor: active ? tc.link : 'transparent' },
      ]}
    >
      <View style={styles.row}>
        <OneLine fit={0.75} style={[styles.small, isShort && styles.besideFlip, { color: tc.sub }]}>
          {label}
        </OneLine>
        <Text style={[styles.small, { color: tc.sub }]} testID={`${testID}-balance`}>
          {t('余额')} {heldFigure(balance)}
        </Text>
      </View>
      <View style={styles.row}>
        <View style={{ flex: 1 }}>
          <Pressable
            role="radio"
            aria-checked={active}
            aria-label={`${label} ${amount || '0'}`}
            onPress={props.onActivate}
          >
            <OneLine
              fit={0.4}
              testID={`${testID}-amount`}
              style={[styles.amount, { color: isPositive(amount) ? tc.text : tc.sub }]}
            >
              {amount || '0'}
            </OneLine>
          </Pressable>
          {props.children}
        </View>
        <View style={styles.choice}>
          <TokenPill
            chain={side.chain}
            tok={side.token}
            onPress={props.onPick}
            testID={`${testID}-token`}
          />
          <Touch hitSlop={6} onPress={props.onPick} style={styles.chain}>
            {side.token?.verified === false && <UnverifiedTag />}
            <ChainLogo chainKey={side.chain} size={14} />
            <OneLine style={{ fontSize: 12, color: tc.sub }}>
              {getChain(side.chain)?.name ?? side.chain}
            </OneLine>
          </Touch>
        </View>
      </View>
    </Pressable>
  )
}

/**
 * tok is null as long as no token is chosen for this half.
 */
type PillProps = { chain: string; tok: SwapToken | null; onPress: () => void; testID?: string }

/**
 * Without a token the pill keeps its shape and shows a prompt to choose instead of the symbol.
 */
function TokenPill({ chain, tok, onPress, testID }: PillProps) {
  const t = useT()
  return (
    <Touch
      onPress={onPress}
      testID={testID}
      style={({ pressed }) => [
        styles.pill,
        { backgroundColor: tc.surface },
        pressed && { opacity: 0.8 },
      ]}
    >
      {tok ? (
        <TokenLogo
          symbol={tok.symbol}
          chainKey={chain}
          addr={tok.isNative ? '' : tok.address}
          verified={tok.verified}
          size={LOGO}
        />
      ) : (
        <View style={{ width: LOGO }} />
      )}
      <OneLine style={styles.symbol}>{tok?.symbol ?? t('选择')}</OneLine>
      <Icon name="chevron-down" size={16} color={tc.sub} />
    </Touch>
  )
}

/**
 * The pill and the chain line are at most 160 wide, so a long symbol or network name can't push
 * the amount aside. Inside the pill the symbol shrinks, and the logo and the arrow keep their
 * size.
 */
const styles = StyleSheet.create({
  card: { borderRadius: TR.radius.card, borderWidth: 1.5, padding: 14, gap: 6 },
  short: { paddingVertical: 8, gap: 2 },
  row: { ...inRow, justifyContent: 'space-between', gap: 12 },
  small: { fontSize: 13 },
  /** Leaves space for the button between the cards. */
  besideFlip: { maxWidth: '42%' },
  amount: { fontSize: 34, lineHeight: 42, fontWeight: '800' },
  choice: { alignItems: 'flex-end', gap: 6 },
  chain: { ...inRow, gap: 5, maxWidth: 160 },
  pill: {
    ...inRow,
    gap: 8,
    maxWidth: 160,
    height: 40,
    paddingHorizontal: 10,
    borderRadius: TR.radius.pill,
  },
  symbol: { flexShrink: 1, fontSize: 16, fontWeight: '700', color: tc.text },
})
