/*
 * Lays out attachment choices as a grid of icon tiles. The entries come with untranslated labels
 * and their own handlers; the panel translates the labels and keeps no state, so closing it after
 * a choice is left to the caller.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, square } from '../../ui/theme'

/**
 * The label is also the React key of its tile, so two entries must not share one.
 */
export type Attachment = { label: string; icon: IconName; onPress: () => void }

export function AttachmentPanel({ entries }: { entries: readonly Attachment[] }) {
  const t = useT()
  return (
    <View style={styles.panel}>
      {entries.map(({ label, icon, onPress }) => (
        <Touch key={label} aria-label={t(label)} onPress={onPress} style={styles.cell}>
          <View style={styles.tile}>
            <Icon name={icon} size={26} />
          </View>
          <Text numberOfLines={2} style={styles.label}>
            {t(label)}
          </Text>
        </Touch>
      ))}
    </View>
  )
}

/**
 * A width of 25% makes rows of four, so six entries fill one row and half of the next.
 */
const styles = StyleSheet.create({
  panel: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    paddingHorizontal: 8,
    paddingVertical: 12,
    rowGap: 14,
  },
  cell: { width: '25%', alignItems: 'center', gap: 6 },
  tile: { ...square(56), borderRadius: 14, backgroundColor: color.surface2 },
  label: { textAlign: 'center', color: color.muted, fontSize: 12 },
})
