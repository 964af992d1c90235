import { useState } from 'react'
import type { StyleProp, TextStyle } from 'react-native'
import { OneLine } from '../ui/Text'
import { S } from '../ui/theme'

const SIZE = 38
/** How wide a figure of the display face is on average, beside its height. */
const ASPECT = 0.62

type Props = { text: string; style?: StyleProp<TextStyle>; testID?: string }

/** The figure that a screen is about: as large as one line allows. */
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
