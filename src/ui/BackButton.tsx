/*
 * Draws a chevron that calls `onPress`, inside a touch area larger than the space it takes up.
 */
import {
  type ColorValue,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  type ViewStyle,
} from 'react-native'
import { useT } from '../i18n/i18n'
import { Icon } from './Icon'
import { Touch } from './Touch'
import { color as palette } from './theme'

type Props = {
  onPress: () => void
  /** A text style. The chevron gets its colour. */
  tint?: StyleProp<TextStyle>
  color?: ColorValue
  style?: StyleProp<ViewStyle>
  size?: number
}

/**
 * `color` wins over the colour in `tint`, and the theme's text colour comes last. `size` changes
 * only the icon, not the area.
 */
export function BackButton({ onPress, tint, color, style, size = 24 }: Props) {
  const t = useT()
  return (
    <Touch onPress={onPress} aria-label={t('返回')} style={[styles.area, style]}>
      <Icon
        name="chevron-left"
        size={size}
        color={color ?? StyleSheet.flatten(tint)?.color ?? palette.text}
      />
    </Touch>
  )
}

/**
 * With its margins, the area of 44 by 44 takes up 32 by 32.
 */
const styles = StyleSheet.create({
  // Enlarges the touch area without changing the layout, also in browsers.
  area: {
    width: 44,
    height: 44,
    marginVertical: -6,
    marginStart: -8,
    marginEnd: -4,
    paddingStart: 8,
    alignItems: 'flex-start',
    justifyContent: 'center',
  },
})
