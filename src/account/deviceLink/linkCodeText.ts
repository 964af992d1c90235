import type { TextStyle } from 'react-native'
import { theme } from '../../ui/theme'

/** The number that guards all keys looks the same on both phones, and cannot be overlooked. */
export const linkCodeText: TextStyle = {
  fontFamily: theme.ff.monoBold,
  fontSize: 26,
  letterSpacing: 4,
  marginVertical: 14,
  textAlign: 'center',
  color: theme.color.text,
}
