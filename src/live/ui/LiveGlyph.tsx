import type { ReactNode } from 'react'
import type { ColorValue } from 'react-native'
import { Circle, Line, Path, Rect } from '../../platform/svg'
import { Drawing } from './Drawing'

const MICROPHONE = (
  <>
    <Rect x={9} y={2.5} width={6} height={11} rx={3} />
    <Path d="M5.5 11a6.5 6.5 0 0 0 13 0M12 17.5V21" />
  </>
)

const DRAWINGS = {
  mic: MICROPHONE,
  micOff: (
    <>
      {MICROPHONE}
      <Line x1={4} y1={4} x2={20} y2={20} />
    </>
  ),
  micDown: (
    <>
      <Rect x={5} y={3} width={6} height={10} rx={3} />
      <Path d="M2.5 11a5.5 5.5 0 0 0 11 0M8 16.5V20M19 7v9.5M16 13.5l3 3 3-3" />
    </>
  ),
  hand: (
    <Path d="M8 12.5V6a1.5 1.5 0 0 1 3 0v5-6.5a1.5 1.5 0 0 1 3 0V11 6a1.5 1.5 0 0 1 3 0v8.5a6.5 6.5 0 0 1-6.5 6.5c-2.4 0-3.8-1-5-3l-2.2-3.8a1.6 1.6 0 0 1 2.7-1.7L8 15" />
  ),
  close: <Path d="M6 6l12 12M18 6L6 18" />,
  users: (
    <>
      <Circle cx={9} cy={8} r={3.5} />
      <Path d="M2.5 20a6.5 6.5 0 0 1 13 0M15.5 4.8a3.5 3.5 0 0 1 0 6.4M18 14.2a6.5 6.5 0 0 1 3.5 5.8" />
    </>
  ),
  crown: <Path d="M4 18h16l1.5-10.5L16 11.5 12 5l-4 6.5-5.5-4z" />,
  more: (
    <>
      <Circle cx={5} cy={12} r={1.8} />
      <Circle cx={12} cy={12} r={1.8} />
      <Circle cx={19} cy={12} r={1.8} />
    </>
  ),
  share: (
    <>
      <Circle cx={18} cy={5} r={2.5} />
      <Circle cx={6} cy={12} r={2.5} />
      <Circle cx={18} cy={19} r={2.5} />
      <Path d="M8.2 10.8l7.6-4.5M8.2 13.2l7.6 4.5" />
    </>
  ),
  copy: (
    <>
      <Rect x={8.5} y={8.5} width={12} height={12} rx={2.5} />
      <Path d="M15.5 8.5V6A2.5 2.5 0 0 0 13 3.5H6A2.5 2.5 0 0 0 3.5 6v7A2.5 2.5 0 0 0 6 15.5h2.5" />
    </>
  ),
  wave: <Path d="M4 10v4M8 7v10M12 4v16M16 8v8M20 10.5v3" />,
  minimize: <Path d="M6 9l6 6 6-6" />,
  gear: (
    <>
      <Circle cx={12} cy={12} r={3.5} />
      <Path d="M12 3v2.5M12 18.5V21M3 12h2.5M18.5 12H21M5.6 5.6l1.8 1.8M16.6 16.6l1.8 1.8M18.4 5.6l-1.8 1.8M7.4 16.6l-1.8 1.8" />
    </>
  ),
  screen: (
    <>
      <Rect x={3} y={4} width={18} height={12.5} rx={2} />
      <Path d="M8.5 20.5h7M12 16.5v4" />
    </>
  ),
  lock: (
    <>
      <Rect x={5} y={10.5} width={14} height={10} rx={2.5} />
      <Path d="M8 10.5V7.5a4 4 0 0 1 8 0v3" />
    </>
  ),
  loudspeaker: (
    <Path d="M4 9.5v5h3.5l5 4v-13l-5 4zM16 9a4.5 4.5 0 0 1 0 6M18.5 6.5a8 8 0 0 1 0 11" />
  ),
  earpiece: (
    <>
      <Rect x={7} y={2.5} width={10} height={19} rx={2.5} />
      <Path d="M10.5 5.5h3" />
    </>
  ),
  plus: <Path d="M12 5v14M5 12h14" />,
} satisfies Record<string, ReactNode>

export type LiveGlyphName = keyof typeof DRAWINGS

type Props = { name: LiveGlyphName; size?: number; color?: ColorValue }

/** The icons of the live rooms. */
export const LiveGlyph = ({ name, size = 22, color = '#fff' }: Props) => (
  <Drawing size={size} color={color} isFilled={name === 'more'}>
    {DRAWINGS[name]}
  </Drawing>
)
