import { useState } from 'react'
import type { StyleProp, TextStyle } from 'react-native'
import { OneLine } from '../ui/Text'
import { S } from '../ui/theme'

const SIZE = 38
/** Average width of a digit, relative to the font size. */
const ASPECT = 0.62

type Props = { text: string; style?: StyleProp<TextStyle>; testID?: string }

/** Shows a number as large as fits on one line. */
export function BigFigure({ text, style, testID }: Props) {
  const [room, setRoom] = useState(Number.POSITIVE_INFINITY)
  const fontSize = Math.min(SIZE, Math.floor(room / (text.length * ASPECT)))
  return (
    <OneLine
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}
      style={[S.balanceAmount, { alignSelf: 'stretch', fontSize }, style]}
      testID={testID}
    >
      {text}
    </OneLine>
  )
}
