import { Pressable, StyleSheet, View } from 'react-native'
import type { SwapToken } from '../../api/wallet'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'

const LOGO = 24

type Props = { chain: string; tok: SwapToken | null; onPress: () => void; testID?: string }

export function TokenPill({ chain, tok, onPress, testID }: Props) {
  const t = useT()
  const tc = useTradeColors()
  return (
    <Pressable
      role="button"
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
      <Text numberOfLines={1} style={[styles.symbol, { color: tc.text }]}>
        {tok?.symbol ?? t('选择')}
      </Text>
      <Icon name="chevron-down" size={16} color={tc.sub} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    maxWidth: 160,
    height: 40,
    paddingHorizontal: 10,
    borderRadius: TR.radius.pill,
  },
  symbol: { flexShrink: 1, fontSize: 16, fontWeight: '700' },
})
