/*
 * Draws a titled card with a list of pressable rows, each with an optional number and a chevron.
 * Callers pass the title and labels untranslated, since both go through t here.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'

/**
 * The label doubles as the React key, so it must be unique within a group. A missing count is
 * treated as 0, which hides the badge.
 */
type Row = { label: string; count?: number; open: () => void }

export function MenuGroup({ title, rows }: { title: string; rows: Row[] }) {
  const t = useT()
  // The last row gets an extra style by its index. A count of 99 is printed as it is, and 100
  // becomes "99+".
  return (
    <>
      <Text style={[S.label, { marginTop: 8 }]}>{t(title)}</Text>
      <View style={[S.card, { paddingVertical: 2 }]}>
        {rows.map(({ label, count = 0, open }, index) => (
          <Pressable
            key={label}
            accessibilityRole="button"
            onPress={open}
            style={({ pressed }) => [
              S.row,
              styles.row,
              index === rows.length - 1 && S.rowLast,
              pressed && { opacity: 0.6 },
            ]}
          >
            <Text style={styles.label}>{t(label)}</Text>
            {count > 0 && <Text style={styles.count}>{count > 99 ? '99+' : count}</Text>}
            <Icon name="chevron-right" size={18} color={theme.color.muted} />
          </Pressable>
        ))}
      </View>
    </>
  )
}

/**
 * The badge's radius is half its line height, which rounds its ends fully. The minimum width keeps
 * a single digit from making it narrower than it is high.
 */
const styles = StyleSheet.create({
  row: { gap: 8, borderBottomWidth: StyleSheet.hairlineWidth },
  label: { flex: 1, fontSize: 15, color: theme.color.text },
  count: {
    minWidth: 20,
    paddingHorizontal: 6,
    borderRadius: 10,
    overflow: 'hidden',
    textAlign: 'center',
    fontFamily: theme.ff.bodySemi,
    fontSize: 12,
    lineHeight: 20,
    color: '#fff',
    backgroundColor: theme.color.red,
  },
})
