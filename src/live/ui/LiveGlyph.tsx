/*
 * Draws an icon from a table of path strings, each a single `Path` on the same grid. `LiveGlyph`
 * looks the name up and then asks two lists whether to fill the shape instead of outlining it, and
 * whether to flip it in a right-to-left layout. The type of the names comes from the table, so an
 * unknown name is a type error.
 */
import type { ColorValue } from 'react-native'
import { isRTL } from '../../platform/layoutDirection'
import { Path, Svg } from '../../platform/svg'

/**
 * A capsule, the arc around it and a stand. `micOff` appends a slash to it. That works because the
 * slash begins with an absolute `M`, which starts a new stroke wherever the previous one ended.
 */
const MICROPHONE =
  'M12 2.5a3 3 0 0 1 3 3v5a3 3 0 0 1-3 3a3 3 0 0 1-3-3v-5a3 3 0 0 1 3-3zM5.5 11a6.5 6.5 0 0 0 13 0M12 17.5V21'
/**
 * The digits 1 and 5, appended to the two round arrows. They too begin with an absolute `M`, and
 * must keep doing so, or their place would depend on the end of the arrow.
 */
const FIFTEEN = 'M8.6 10.4l1.7-1.2v6M15.9 9.2h-2.8l-.3 2.7c1.9-.8 3.4 0 3.4 1.6s-1.8 2.3-3.5 1.3'

/** Paths on a grid of 24 by 24. */
const DRAWINGS = {
  mic: MICROPHONE,
  micOff: `${MICROPHONE}M4 4l16 16`,
  micDown:
    'M8 3a3 3 0 0 1 3 3v4a3 3 0 0 1-3 3a3 3 0 0 1-3-3v-4a3 3 0 0 1 3-3zM2.5 11a5.5 5.5 0 0 0 11 0M8 16.5V20M19 7v9.5M16 13.5l3 3 3-3',
  hand: 'M8 12.5V6a1.5 1.5 0 0 1 3 0v5-6.5a1.5 1.5 0 0 1 3 0V11 6a1.5 1.5 0 0 1 3 0v8.5a6.5 6.5 0 0 1-6.5 6.5c-2.4 0-3.8-1-5-3l-2.2-3.8a1.6 1.6 0 0 1 2.7-1.7L8 15',
  close: 'M6 6l12 12M18 6L6 18',
  users:
    'M5.5 8a3.5 3.5 0 1 1 7 0a3.5 3.5 0 1 1-7 0zM2.5 20a6.5 6.5 0 0 1 13 0M15.5 4.8a3.5 3.5 0 0 1 0 6.4M18 14.2a6.5 6.5 0 0 1 3.5 5.8',
  crown: 'M4 18h16l1.5-10.5L16 11.5 12 5l-4 6.5-5.5-4z',
  more: 'M3.2 12a1.8 1.8 0 1 1 3.6 0a1.8 1.8 0 1 1-3.6 0zM10.2 12a1.8 1.8 0 1 1 3.6 0a1.8 1.8 0 1 1-3.6 0zM17.2 12a1.8 1.8 0 1 1 3.6 0a1.8 1.8 0 1 1-3.6 0z',
  share:
    'M15.5 5a2.5 2.5 0 1 1 5 0a2.5 2.5 0 1 1-5 0zM3.5 12a2.5 2.5 0 1 1 5 0a2.5 2.5 0 1 1-5 0zM15.5 19a2.5 2.5 0 1 1 5 0a2.5 2.5 0 1 1-5 0zM8.2 10.8l7.6-4.5M8.2 13.2l7.6 4.5',
  copy: 'M11 8.5h7a2.5 2.5 0 0 1 2.5 2.5v7a2.5 2.5 0 0 1-2.5 2.5h-7a2.5 2.5 0 0 1-2.5-2.5v-7a2.5 2.5 0 0 1 2.5-2.5zM15.5 8.5V6A2.5 2.5 0 0 0 13 3.5H6A2.5 2.5 0 0 0 3.5 6v7A2.5 2.5 0 0 0 6 15.5h2.5',
  wave: 'M4 10v4M8 7v10M12 4v16M16 8v8M20 10.5v3',
  minimize: 'M6 9l6 6 6-6',
  gear: 'M8.5 12a3.5 3.5 0 1 1 7 0a3.5 3.5 0 1 1-7 0zM12 3v2.5M12 18.5V21M3 12h2.5M18.5 12H21M5.6 5.6l1.8 1.8M16.6 16.6l1.8 1.8M18.4 5.6l-1.8 1.8M7.4 16.6l-1.8 1.8',
  screen:
    'M5 4h14a2 2 0 0 1 2 2v8.5a2 2 0 0 1-2 2h-14a2 2 0 0 1-2-2v-8.5a2 2 0 0 1 2-2zM8.5 20.5h7M12 16.5v4',
  lock: 'M7.5 10.5h9a2.5 2.5 0 0 1 2.5 2.5v5a2.5 2.5 0 0 1-2.5 2.5h-9a2.5 2.5 0 0 1-2.5-2.5v-5a2.5 2.5 0 0 1 2.5-2.5zM8 10.5V7.5a4 4 0 0 1 8 0v3',
  loudspeaker: 'M4 9.5v5h3.5l5 4v-13l-5 4zM16 9a4.5 4.5 0 0 1 0 6M18.5 6.5a8 8 0 0 1 0 11',
  earpiece:
    'M9.5 2.5h5a2.5 2.5 0 0 1 2.5 2.5v14a2.5 2.5 0 0 1-2.5 2.5h-5a2.5 2.5 0 0 1-2.5-2.5v-14a2.5 2.5 0 0 1 2.5-2.5zM10.5 5.5h3',
  plus: 'M12 5v14M5 12h14',
  play: 'M8 5.2v13.6a.8.8 0 0 0 1.2.7l10.6-6.8a.8.8 0 0 0 0-1.4L9.2 4.5a.8.8 0 0 0-1.2.7z',
  pause:
    'M7.8 5h1.4a1.3 1.3 0 0 1 1.3 1.3v11.4a1.3 1.3 0 0 1-1.3 1.3h-1.4a1.3 1.3 0 0 1-1.3-1.3v-11.4a1.3 1.3 0 0 1 1.3-1.3zM14.8 5h1.4a1.3 1.3 0 0 1 1.3 1.3v11.4a1.3 1.3 0 0 1-1.3 1.3h-1.4a1.3 1.3 0 0 1-1.3-1.3v-11.4a1.3 1.3 0 0 1 1.3-1.3z',
  stop: 'M8.5 6h7a2.5 2.5 0 0 1 2.5 2.5v7a2.5 2.5 0 0 1-2.5 2.5h-7a2.5 2.5 0 0 1-2.5-2.5v-7a2.5 2.5 0 0 1 2.5-2.5z',
  back15: `M4.5 8.5A8.7 8.7 0 1 1 3.3 13M4 3.8v4.9h4.9${FIFTEEN}`,
  fwd15: `M19.5 8.5A8.7 8.7 0 1 0 20.7 13M20 3.8v4.9h-4.9${FIFTEEN}`,
  prev: 'M18 5.5v13L8 12zM5.5 5.5v13',
  next: 'M6 5.5v13L16 12zM18.5 5.5v13',
  loop: 'M4 11V9.5A3.5 3.5 0 0 1 7.5 6H20m-3.5-3.5L20 6l-3.5 3.5M20 13v1.5a3.5 3.5 0 0 1-3.5 3.5H4m3.5 3.5L4 18l3.5-3.5',
  music:
    'M9 17.5V6l11-2.5V15M4 17.5a2.5 2.5 0 1 1 5 0a2.5 2.5 0 1 1-5 0zM15 15a2.5 2.5 0 1 1 5 0a2.5 2.5 0 1 1-5 0z',
  doc: 'M14 3H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V8zM14 3v5h5M8.5 13h7M8.5 16.5h5',
  video:
    'M5 6h8a2.5 2.5 0 0 1 2.5 2.5v7a2.5 2.5 0 0 1-2.5 2.5h-8a2.5 2.5 0 0 1-2.5-2.5v-7a2.5 2.5 0 0 1 2.5-2.5zM15.5 10.5l6-3.5v10l-6-3.5',
  speaker: 'M4 9.5v5h3.5L12 18.5v-13L7.5 9.5zM15 9.5a3.5 3.5 0 0 1 0 5M17.5 7a7 7 0 0 1 0 10',
  speakerOff: 'M4 9.5v5h3.5L12 18.5v-13L7.5 9.5zM15.5 9.5l5 5M20.5 9.5l-5 5',
  grid: 'M5.5 4h3.5a1.5 1.5 0 0 1 1.5 1.5v3.5a1.5 1.5 0 0 1-1.5 1.5h-3.5a1.5 1.5 0 0 1-1.5-1.5v-3.5a1.5 1.5 0 0 1 1.5-1.5zM15 4h3.5a1.5 1.5 0 0 1 1.5 1.5v3.5a1.5 1.5 0 0 1-1.5 1.5h-3.5a1.5 1.5 0 0 1-1.5-1.5v-3.5a1.5 1.5 0 0 1 1.5-1.5zM5.5 13.5h3.5a1.5 1.5 0 0 1 1.5 1.5v3.5a1.5 1.5 0 0 1-1.5 1.5h-3.5a1.5 1.5 0 0 1-1.5-1.5v-3.5a1.5 1.5 0 0 1 1.5-1.5zM15 13.5h3.5a1.5 1.5 0 0 1 1.5 1.5v3.5a1.5 1.5 0 0 1-1.5 1.5h-3.5a1.5 1.5 0 0 1-1.5-1.5v-3.5a1.5 1.5 0 0 1 1.5-1.5z',
  full: 'M4 9V5.5A1.5 1.5 0 0 1 5.5 4H9M15 4h3.5A1.5 1.5 0 0 1 20 5.5V9M20 15v3.5a1.5 1.5 0 0 1-1.5 1.5H15M9 20H5.5A1.5 1.5 0 0 1 4 18.5V15',
  link: 'M10 14a4 4 0 0 0 5.7 0l3.1-3.1a4 4 0 0 0-5.7-5.7L12 6.3M14 10a4 4 0 0 0-5.7 0l-3.1 3.1a4 4 0 0 0 5.7 5.7l1.1-1.1',
  upload: 'M12 15.5V4m-4.5 4.5L12 4l4.5 4.5M4.5 20h15',
  trash: 'M4 6.5h16M9 6.5V4h6v2.5M6 6.5L7 20h10l1-13.5M10 10.5v6M14 10.5v6',
  timer: 'M4.5 13.5a7.5 7.5 0 1 1 15 0a7.5 7.5 0 1 1-15 0zM12 9.5v4l2.5 1.5M9.5 2.5h5',
}

/**
 * A new key in `DRAWINGS` is a valid name at once. It is drawn as lines and is not mirrored unless
 * it is added to the lists below.
 */
export type LiveGlyphName = keyof typeof DRAWINGS

/**
 * These are closed shapes, painted without a stroke, so they are as large as their path. The
 * others would lose their look if filled, since a fill closes open lines.
 */
const FILLED: LiveGlyphName[] = ['more', 'play', 'pause', 'stop']
/** Mirrored in right-to-left languages. */
const MIRRORED: LiveGlyphName[] = ['prev', 'next']

/**
 * `PGlyph` spreads these props after its own size of 20, so a size from the caller wins there.
 */
type Props = { name: LiveGlyphName; size?: number; color?: ColorValue }

/** The icons of the live rooms. */
export function LiveGlyph({ name, size = 22, color = '#fff' }: Props) {
  // Fill and stroke exclude each other. The stroke width is in units of the grid and scales with
  // the icon: at the default size of 22, a width of 1.8 gives 1.65 points.
  const isFilled = FILLED.includes(name)
  // The flip maps x to 24 - x. The triangle of `prev`, from 18 to its tip at 8, then runs from 6
  // to 16, and its bar moves from 5.5 to 18.5, which is exactly `next`. Without the translation
  // the picture would lie at negative x, outside the view box. `back15` and `fwd15` are not in the
  // list, as a flip would also reverse their digits.
  const isTurned = MIRRORED.includes(name) && isRTL()
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24">
      <Path
        d={DRAWINGS[name]}
        fill={isFilled ? color : 'none'}
        stroke={isFilled ? 'none' : color}
        strokeWidth={1.8}
        strokeLinecap="round"
        strokeLinejoin="round"
        transform={isTurned ? 'translate(24 0) scale(-1 1)' : undefined}
      />
    </Svg>
  )
}

/** An icon in the size of the media player. */
export const PGlyph = (props: Props) => <LiveGlyph size={20} {...props} />
