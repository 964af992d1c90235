import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { RP } from './looks'

type Props = {
  title: string
  hint: string
  /** Empty ones are left out. */
  lines: (string | false | undefined)[]
  amount?: string
  badge?: string
  action?: { label: string; onPress: () => void }
  onPress: () => void
}

/** A packet in the lists of the red-packet wallet. Every text is translated already. */
export function PacketRow({ title, hint, lines, amount, badge, action, onPress }: Props) {
  return (
    <View style={[S.card, styles.row]}>
      <Pressable role="button" onPress={onPress} style={styles.main}>
        <View style={{ flex: 1, gap: 4 }}>
          <Text numberOfLines={1} style={styles.title}>
            {title}
            <Text style={styles.line}>{` ${hint}`}</Text>
          </Text>
          {lines.filter(Boolean).map((line) => (
            <Text key={String(line)} numberOfLines={2} style={styles.line}>
              {line}
            </Text>
          ))}
        </View>
        {!!amount && (
          <View style={styles.end}>
            <Text
              numberOfLines={1}
              adjustsFontSizeToFit
              minimumFontScale={0.5}
              style={styles.title}
            >
              {amount}
            </Text>
            {!!badge && <Text style={styles.badge}>{badge}</Text>}
          </View>
        )}
      </Pressable>
      {action && (
        <Pressable role="button" onPress={action.onPress} style={styles.action}>
          <Text style={styles.line}>{action.label}</Text>
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  main: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12 },
  title: { fontFamily: theme.ff.bodySemi, fontSize: 15, color: theme.color.text },
  line: { fontFamily: theme.ff.body, fontSize: 13, lineHeight: 18, color: theme.color.muted },
  end: { maxWidth: '55%', alignItems: 'flex-end', gap: 3 },
  badge: { fontFamily: theme.ff.bodySemi, fontSize: 12, color: RP.red },
  action: {
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: theme.radius.pill,
    borderWidth: 1,
    borderColor: theme.color.border,
  },
})
