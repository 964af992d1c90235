/*
 * Lays out actions as touchable tiles, each an icon on a rounded square with a label below. The
 * caller supplies the actions and sizes; a press runs the action's own `open`.
 */
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { Icon, type IconName } from '../ui/Icon'
import { TileLabel } from '../ui/TileLabel'
import { Touch } from '../ui/Touch'
import { color, inRow, square } from '../ui/theme'

/** The label is translated. */
export type Action = { key: string; icon: IconName; label: string; open: () => void }

type Props = {
  /** Prefix of the test IDs. */
  name: string
  /**
   * Keys must be unique: they identify the React children and end the test IDs, so "assets" and
   * "send" give "assets-send".
   */
  actions: Action[]
  size: number
  ground?: string
  /** Smaller text for rows with many tiles. */
  labelSize?: number
  style?: ViewStyle
}

/** A row of four buttons with an icon above a label. */
export function Tiles({
  name,
  actions,
  size,
  ground = color.surface,
  labelSize = 13,
  style,
}: Props) {
  // The corner radius grows with the tile: a size of 48 gives 16.
  const tile = { ...square(size), borderRadius: size / 3, backgroundColor: ground }
  return (
    <View style={[styles.tiles, style]}>
      {actions.map(({ key, icon, label, open }) => (
        <Touch key={key} style={styles.action} onPress={open} testID={`${name}-${key}`}>
          <View style={tile}>
            <Icon name={icon} size={22} color={color.primary} />
          </View>
          <TileLabel text={label} style={[styles.label, { fontSize: labelSize }]} />
        </Touch>
      ))}
    </View>
  )
}

/**
 * At a width of 25%, a fifth action wraps to a second row, 18 below the first.
 */
const styles = StyleSheet.create({
  tiles: { ...inRow, alignItems: 'flex-start', flexWrap: 'wrap', rowGap: 18 },
  action: { width: '25%', alignItems: 'center', gap: 7, paddingHorizontal: 1 },
  label: { textAlign: 'center', color: color.text },
})
