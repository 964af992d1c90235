/*
 * Lays out labelled values in a wrapping row, where each cell takes an equal percentage of the
 * width. Labels go through the translator and values are shown as given, so callers format them
 * first.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { color, ff, theme } from '../../ui/theme'

type Figure = { label: string; value: string; color?: string }

/** Labels with their figures below, a few to a row. */
export function FigureGrid({ figures, columns }: { figures: readonly Figure[]; columns: number }) {
  const t = useT()
  // With four columns each cell is 25% wide, so a fifth figure wraps to the next row. The label is
  // also the React key and must be unique within one grid.
  return (
    <View style={styles.grid}>
      {figures.map(({ label, value, color = theme.color.text }) => (
        <View key={label} style={{ width: `${100 / columns}%`, paddingEnd: 8 }}>
          <Text numberOfLines={2} style={styles.label}>
            {t(label)}
          </Text>
          <OneLine adjustsFontSizeToFit style={[styles.value, { color }]}>
            {value}
          </OneLine>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 14, marginTop: 16 },
  label: { flexGrow: 1, fontSize: 11, lineHeight: 15, color: color.muted },
  value: { marginTop: 2, fontSize: 14, fontFamily: ff.bodySemi },
})
