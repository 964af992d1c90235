/*
 * Stacks two one-line texts, aligned to the end and limited to half the parent's width.
 * `aboutStyle` affects only the second and overrides its hint style.
 */
import { type StyleProp, type TextStyle, View } from 'react-native'
import { OneLine } from '../ui/Text'
import { S } from '../ui/theme'

type Props = { figure: string; detail: string; aboutStyle?: StyleProp<TextStyle> }

/** Two numbers at the end of a row. */
export const Worth = ({ figure, detail, aboutStyle }: Props) => (
  <View style={{ alignItems: 'flex-end', gap: 2, maxWidth: '50%' }}>
    <OneLine style={S.name}>{figure}</OneLine>
    <OneLine style={[S.hint, aboutStyle]}>{detail}</OneLine>
  </View>
)
