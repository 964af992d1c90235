/*
 * Draws the pressable pill that shows a swap's token by logo and symbol, or a prompt to choose one
 * while `tok` is null. It keeps no state of its own, and a press goes straight to the caller.
 */
import { StyleSheet, View } from 'react-native'
import type { SwapToken } from '../../api/wallet'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'

/**
 * Also the width of the empty view without a token, so that the text starts at the same point.
 */
const LOGO = 24

type Props = { chain: string; tok: SwapToken | null; onPress: () => void; testID?: string }

export function TokenPill({ chain, tok, onPress, testID }: Props) {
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
 * The symbol may shrink within the maximum width of 160, so a long one leaves room for the
 * chevron.
 */
const styles = StyleSheet.create({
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
