/*
 * Draws a named icon as a single stroked path, with one filled dot added for the red packet. The
 * drawings table is the source of both the shapes and the allowed names. Icons are hidden from
 * screen readers, so whatever holds one has to carry the label.
 */
import type { ColorValue } from 'react-native'
import { Circle, Path, Svg } from '../../platform/svg'

/**
 * Path data in the units of the 24 by 24 view box, so a new drawing has to fit into that square.
 * Pieces such as `h.01` are almost without length; the round line caps turn them into dots, as for
 * the eyes of `smile`.
 */
const drawings = {
  mic: 'M12 3a3 3 0 0 0-3 3v6a3 3 0 0 0 6 0V6a3 3 0 0 0-3-3zM5.5 11.5a6.5 6.5 0 0 0 13 0M12 18v3',
  keyboard:
    'M4 6h16a1 1 0 0 1 1 1v10a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1V7a1 1 0 0 1 1-1zM7 10h.01M10.3 10h.01M13.7 10h.01M17 10h.01M7 13h.01M17 13h.01M10 14.5h4',
  smile:
    'M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM8.5 14.2c.8 1.2 2 1.8 3.5 1.8s2.7-.6 3.5-1.8M9 9.8h.01M15 9.8h.01',
  photo:
    'M5 4h14a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2zM3.5 17l4.8-4.8 3.6 3.6 3-3 5.6 5.4M15.8 8.8h.01',
  camera:
    'M4 8h3.2l1.6-2.6h6.4L16.8 8H20a1 1 0 0 1 1 1v9a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1V9a1 1 0 0 1 1-1zM12 16.4a3.2 3.2 0 1 0 0-6.4 3.2 3.2 0 0 0 0 6.4z',
  video:
    'M4.5 6.5h9a1.5 1.5 0 0 1 1.5 1.5v8a1.5 1.5 0 0 1-1.5 1.5h-9A1.5 1.5 0 0 1 3 16V8a1.5 1.5 0 0 1 1.5-1.5zM15 10.8l6-3v8.4l-6-3',
  file: 'M6 3h8l4.5 4.5V21H6zM14 3v4.5h4.5M9 13h6M9 16.5h4',
  redpacket:
    'M7 3h10a1.5 1.5 0 0 1 1.5 1.5v15A1.5 1.5 0 0 1 17 21H7a1.5 1.5 0 0 1-1.5-1.5v-15A1.5 1.5 0 0 1 7 3zM5.5 7.5c3.8 3 9.2 3 13 0',
  live: 'M12 14a2 2 0 1 0 0-4 2 2 0 0 0 0 4zM8 16a5.7 5.7 0 0 1 0-8M16 8a5.7 5.7 0 0 1 0 8M5.2 18.8a9.6 9.6 0 0 1 0-13.6M18.8 5.2a9.6 9.6 0 0 1 0 13.6',
  coin: 'M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM12 7.2l4.2 4.8-4.2 4.8L7.8 12z',
}

/**
 * Taken from the keys, so a new drawing is a valid name without another edit.
 */
export type GlyphName = keyof typeof drawings

/**
 * Size scales the line along with the shape: 1.7 wide at 24, 3.4 at 48.
 */
type Props = { name: GlyphName; size?: number; color: ColorValue }

/** The line icons of the composer. */
export function Glyph({ name, size = 24, color }: Props) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden>
      <Path
        d={drawings[name]}
        stroke={color}
        strokeWidth={1.7}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      {name === 'redpacket' && <Circle cx={12} cy={12.6} r={1.5} fill={color} />}
    </Svg>
  )
}
