import { memo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { dispSym } from '../../chains/catalogue'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { useChain } from '../../chains/useChains'
import { dollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { UnverifiedTag } from '../UnverifiedTag'
import { amountText } from './amountText'
import type { HoldingGroup } from './holdingGroups'

type Props = { group: HoldingGroup; last: boolean; onOpen: (group: HoldingGroup) => void }

/** Groups are made anew at each change of a balance, from the same rows but for those that changed. */
function isSame(before: Props, now: Props) {
  const [old, rows] = [before.group.breakdown, now.group.breakdown]
  return (
    before.last === now.last &&
    before.onOpen === now.onOpen &&
    old.length === rows.length &&
    old.every((row, index) => row === rows[index])
  )
}

export const HoldingRow = memo(function HoldingRow({ group, last, onOpen }: Props) {
  const t = useT()
  const { symbol, verified, breakdown, totalRaw, totalUsd } = group
  const [first] = breakdown
  const single = breakdown.length === 1 ? first : undefined
  const chain = useChain(single?.chain)
  const place = single
    ? (chain?.name ?? single.chain)
    : fmtT(t('{n} 条链'), { n: breakdown.length })

  return (
    <Pressable
      style={[styles.row, last && { borderBottomWidth: 0 }]}
      onPress={() => onOpen(group)}
      accessibilityRole="button"
      testID={`holding-${symbol}`}
    >
      <TokenLogo
        symbol={symbol}
        verified={verified}
        uri={first?.logoUrl}
        chainKey={single?.chain}
        size={40}
      />
      <View style={{ flex: 1, gap: 2 }}>
        <Text numberOfLines={1} style={styles.strong}>
          {dispSym(symbol)}
        </Text>
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: 6 }}>
          <Text numberOfLines={1} style={[styles.small, { flexShrink: 1 }]}>
            {place}
          </Text>
          {!verified && <UnverifiedTag />}
        </View>
      </View>
      <View style={{ alignItems: 'flex-end', gap: 2, maxWidth: '50%' }}>
        <Text style={styles.strong}>{dollars(totalUsd)}</Text>
        <Text numberOfLines={1} style={styles.small}>
          {`${amountText(totalRaw, symbol)} ${verified ? dispSym(symbol) : ''}`.trimEnd()}
        </Text>
      </View>
    </Pressable>
  )
}, isSame)

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 12,
    borderBottomWidth: 1,
    borderBottomColor: theme.color.border,
  },
  strong: { fontFamily: theme.ff.bodySemi, fontSize: 15, color: theme.color.text },
  small: { fontSize: 13, color: theme.color.muted },
})
