/*
 * Draws icons by name from a table of vector shapes. The table's keys form the type of the names,
 * so a new entry is usable at once and a misspelt name doesn't compile. Two lists beside the table
 * hold the exceptions: icons that are filled, and icons that are mirrored in layouts that run from
 * right to left.
 */
import type { ReactNode } from 'react'
import type { ColorValue } from 'react-native'
import { isRTL } from '../../platform/layoutDirection'
import { Circle, G, Path, Rect } from '../../platform/svg'
import { Drawing } from '../ui/Drawing'

/**
 * Begins with an absolute move, so it can be appended to the path of `back15` or `fwd15` wherever
 * that one ends. Those two aren't mirrored, which would reverse the digits.
 */
const FIFTEEN = 'M8.6 10.4l1.7-1.2v6M15.9 9.2h-2.8l-.3 2.7c1.9-.8 3.4 0 3.4 1.6s-1.8 2.3-3.5 1.3'

/**
 * Shared by both speaker icons, so switching between them changes just the part beside it.
 */
const LOUDSPEAKER = <Path d="M4 9.5v5h3.5L12 18.5v-13L7.5 9.5z" />

/**
 * Shapes use coordinates from 0 to 24, and the mirroring relies on it by mapping x to 24 - x. The
 * bar of `next` at 18.5 lands on 5.5, exactly where `prev` has its own.
 */
const DRAWINGS = {
  play: (
    <Path d="M8 5.2v13.6a.8.8 0 0 0 1.2.7l10.6-6.8a.8.8 0 0 0 0-1.4L9.2 4.5a.8.8 0 0 0-1.2.7z" />
  ),
  pause: (
    <>
      <Rect x={6.5} y={5} width={4} height={14} rx={1.3} />
      <Rect x={13.5} y={5} width={4} height={14} rx={1.3} />
    </>
  ),
  stop: <Rect x={6} y={6} width={12} height={12} rx={2.5} />,
  back15: <Path d={`M4.5 8.5A8.7 8.7 0 1 1 3.3 13M4 3.8v4.9h4.9${FIFTEEN}`} />,
  fwd15: <Path d={`M19.5 8.5A8.7 8.7 0 1 0 20.7 13M20 3.8v4.9h-4.9${FIFTEEN}`} />,
  prev: <Path d="M18 5.5v13L8 12zM5.5 5.5v13" />,
  next: <Path d="M6 5.5v13L16 12zM18.5 5.5v13" />,
  loop: (
    <Path d="M4 11V9.5A3.5 3.5 0 0 1 7.5 6H20m-3.5-3.5L20 6l-3.5 3.5M20 13v1.5a3.5 3.5 0 0 1-3.5 3.5H4m3.5 3.5L4 18l3.5-3.5" />
  ),
  close: <Path d="M6 6l12 12M18 6L6 18" />,
  music: (
    <>
      <Path d="M9 17.5V6l11-2.5V15" />
      <Circle cx={6.5} cy={17.5} r={2.5} />
      <Circle cx={17.5} cy={15} r={2.5} />
    </>
  ),
  doc: (
    <Path d="M14 3H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V8zM14 3v5h5M8.5 13h7M8.5 16.5h5" />
  ),
  video: (
    <>
      <Rect x={2.5} y={6} width={13} height={12} rx={2.5} />
      <Path d="M15.5 10.5l6-3.5v10l-6-3.5" />
    </>
  ),
  plus: <Path d="M12 5v14M5 12h14" />,
  speaker: (
    <>
      {LOUDSPEAKER}
      <Path d="M15 9.5a3.5 3.5 0 0 1 0 5M17.5 7a7 7 0 0 1 0 10" />
    </>
  ),
  speakerOff: (
    <>
      {LOUDSPEAKER}
      <Path d="M15.5 9.5l5 5M20.5 9.5l-5 5" />
    </>
  ),
  grid: (
    <>
      <Rect x={4} y={4} width={6.5} height={6.5} rx={1.5} />
      <Rect x={13.5} y={4} width={6.5} height={6.5} rx={1.5} />
      <Rect x={4} y={13.5} width={6.5} height={6.5} rx={1.5} />
      <Rect x={13.5} y={13.5} width={6.5} height={6.5} rx={1.5} />
    </>
  ),
  full: (
    <Path d="M4 9V5.5A1.5 1.5 0 0 1 5.5 4H9M15 4h3.5A1.5 1.5 0 0 1 20 5.5V9M20 15v3.5a1.5 1.5 0 0 1-1.5 1.5H15M9 20H5.5A1.5 1.5 0 0 1 4 18.5V15" />
  ),
  link: (
    <Path d="M10 14a4 4 0 0 0 5.7 0l3.1-3.1a4 4 0 0 0-5.7-5.7L12 6.3M14 10a4 4 0 0 0-5.7 0l-3.1 3.1a4 4 0 0 0 5.7 5.7l1.1-1.1" />
  ),
  upload: <Path d="M12 15.5V4m-4.5 4.5L12 4l4.5 4.5M4.5 20h15" />,
  trash: <Path d="M4 6.5h16M9 6.5V4h6v2.5M6 6.5L7 20h10l1-13.5M10 10.5v6M14 10.5v6" />,
  timer: (
    <>
      <Circle cx={12} cy={13.5} r={7.5} />
      <Path d="M12 9.5v4l2.5 1.5M9.5 2.5h5" />
    </>
  ),
} satisfies Record<string, ReactNode>

/**
 * Gives the exact names because the table is checked with `satisfies`; annotating it as a Record
 * with string keys would let any string through.
 */
export type PGlyphName = keyof typeof DRAWINGS

/**
 * A new solid icon has to be listed here as well, or Drawing gets `isFilled` as false.
 */
const FILLED: PGlyphName[] = ['play', 'pause', 'stop']
/** They point the way one reads. */
const POINTING: PGlyphName[] = ['prev', 'next']

type Props = { name: PGlyphName; size?: number; color?: ColorValue }

/** The icons of the room's media player and library. */
export const PGlyph = ({ name, size = 20, color = '#fff' }: Props) => (
  <Drawing size={size} color={color} isFilled={FILLED.includes(name)}>
    <G transform={isRTL() && POINTING.includes(name) ? 'translate(24 0) scale(-1 1)' : undefined}>
      {DRAWINGS[name]}
    </G>
  </Drawing>
)
