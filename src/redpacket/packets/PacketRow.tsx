/*
 * Lays out one packet as a card: title and details on the left, the amount with its badge on the
 * right, and an optional button at the end. It holds no state and knows nothing about packets, so
 * the lists prepare the texts and handlers.
 */
import { StyleSheet, View } from 'react-native'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow, S, theme } from '../../ui/theme'
import { RP } from './looks'

type Props = {
  title: string
  /**
   * Continues the title's line in a smaller, muted style.
   */
  hint: string
  /** Empty lines are left out. */
  lines: (string | false | undefined)[]
  /**
   * Without an amount the badge is hidden too, because it stands below it.
   */
  amount?: string
  badge?: string
  /**
   * Has its own touch area beside the main one, so pressing it doesn't call the row's `onPress`.
   */
  action?: { label: string; onPress: () => void }
  onPress: () => void
}

/** A packet in the lists of "My red packets". All texts are already translated. */
export function PacketRow({ title, hint, lines, amount, badge, action, onPress }: Props) {
  // The remaining lines use their text as the key, so the lines of one row must differ from each
  // other.
  return (
    <View style={[S.card, styles.row]}>
      <Touch onPress={onPress} style={styles.main}>
        <View style={{ flex: 1, gap: 4 }}>
          <OneLine style={S.name}>
            {title}
            <Text style={styles.line}>{` ${hint}`}</Text>
          </OneLine>
          {lines.filter(Boolean).map((line) => (
            <Text key={String(line)} numberOfLines={2} style={styles.line}>
              {line}
            </Text>
          ))}
        </View>
        {!!amount && (
          <View style={styles.end}>
            <OneLine fit={0.5} style={S.name}>
              {amount}
            </OneLine>
            {!!badge && <Text style={styles.badge}>{badge}</Text>}
          </View>
        )}
      </Touch>
      {action && (
        <Touch onPress={action.onPress} style={styles.action}>
          <Text style={styles.line}>{action.label}</Text>
        </Touch>
      )}
    </View>
  )
}

/**
 * `end` is limited to 55% of the width, so that a long amount can't push the title out of the row.
 */
const styles = StyleSheet.create({
  row: { ...inRow, gap: 12 },
  main: { ...inRow, flex: 1, gap: 12 },
  line: { fontFamily: ff.body, fontSize: 13, lineHeight: 18, color: color.muted },
  end: { maxWidth: '55%', alignItems: 'flex-end', gap: 3 },
  badge: { fontFamily: ff.bodySemi, fontSize: 12, color: RP.red },
  action: {
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: theme.radius.pill,
    borderWidth: 1,
    borderColor: color.border,
  },
})
