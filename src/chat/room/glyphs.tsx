/*
 * Draws the small icons of the chat cards and bubbles as vector paths. All share a 24 x 24 grid
 * that is scaled to the requested size, and all are hidden from screen readers, so the meaning
 * must come from a text nearby.
 */
import type { ColorValue } from 'react-native'
import { Path, Svg } from '../../platform/svg'

type Props = { color: ColorValue; size?: number }

/**
 * The stroke width is in grid units and shrinks with the icon: at size 13, 1.9 becomes about 1
 * pixel.
 */
function Outline({ color, size, d }: Props & { d: string }) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden>
      <Path d={d} stroke={color} strokeWidth={1.9} strokeLinecap="round" strokeLinejoin="round" />
    </Svg>
  )
}

/** A page with its corner folded. */
export const FileGlyph = ({ color, size = 22 }: Props) => (
  <Outline color={color} size={size} d="M6 3h8l5 5v13H6zM14 3v5h5M9.5 13h6M9.5 17h4" />
)

/**
 * Filled instead of stroked, so it does not go through Outline.
 */
export const PlayGlyph = ({ color, size = 13 }: Props) => (
  <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden>
    <Path
      d="M6 3.5v17a1 1 0 0 0 1.5.9l14-8.5a1 1 0 0 0 0-1.8l-14-8.5A1 1 0 0 0 6 3.5z"
      fill={color}
    />
  </Svg>
)

export const MicGlyph = ({ color, size = 13 }: Props) => (
  <Outline
    color={color}
    size={size}
    d="M12 3a3 3 0 0 0-3 3v6a3 3 0 0 0 6 0V6a3 3 0 0 0-3-3zM5 11.5a7 7 0 0 0 14 0M12 18.5v3"
  />
)

export const GroupGlyph = ({ color, size = 13 }: Props) => (
  <Outline
    color={color}
    size={size}
    d="M9 11a3.5 3.5 0 1 0 0-7 3.5 3.5 0 0 0 0 7zM2.5 20c0-3.6 2.6-6 6.5-6s6.5 2.4 6.5 6M16 4.5a3.2 3.2 0 0 1 0 6M18 14.5c2.2.8 3.5 2.8 3.5 5.5"
  />
)

export const PersonGlyph = ({ color, size = 13 }: Props) => (
  <Outline
    color={color}
    size={size}
    d="M12 11.5a4 4 0 1 0 0-8 4 4 0 0 0 0 8zM4.5 20.5c0-4 3-6.5 7.5-6.5s7.5 2.5 7.5 6.5"
  />
)
