/**
 * The drawings of the icons as SVG paths on a grid of 24 by 24, for lines 2 wide with rounded ends.
 */
export type IconDrawing = {
  /** Lines that are never filled. An icon with only lines is a plain string. */
  lines?: string
  /** A closed outline. `fill` says whether it is also filled. */
  shape?: string
  /**
   * Belongs to `shape`, although the type doesn't enforce it: each drawing below that has a
   * `shape` also sets this, and the ones without leave it out. `star` is 'always' filled, while
   * `like` is 'optional', so its outline must also work unfilled.
   */
  fill?: 'always' | 'optional'
  /** Filled areas without an outline. */
  solid?: string
}

const ring = (x: number, y: number, radius: number) =>
  `M${x - radius} ${y}a${radius} ${radius} 0 1 1 ${2 * radius} 0a${radius} ${radius} 0 1 1 ${-2 * radius} 0z`

/** A rectangle with rounded corners. */
const box = (x: number, y: number, width: number, height: number, radius: number) => {
  // A quarter circle to a point relative to the current one. Both offsets must be the radius, with
  // either sign, or the arc is no longer a quarter. The last flag is 1 for clockwise, which bends
  // the corners outwards only while the outline is also drawn clockwise.
  const corner = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx} ${dy}`
  // The straight part of the top and bottom edges, without the two corners. The radius may be at
  // most half of the shorter side. Beyond that, a straight part becomes negative and the outline
  // crosses itself.
  const across = width - 2 * radius
  const down = height - 2 * radius
  // Clockwise from the end of the top left corner: top, right, bottom, left, each followed by its
  // corner. `box(3, 8, 18, 4.5, 1)` has straight parts of 16 and 2.5. It runs from (4, 8) to (20,
  // 8), (21, 9), (21, 11.5), (20, 12.5), (4, 12.5), (3, 11.5), (3, 9) and back to (4, 8). The
  // lower part of `gift` therefore starts at y 12.5, on the bottom edge of this box.
  return (
    `M${x + radius} ${y}h${across}${corner(radius, radius)}v${down}${corner(-radius, radius)}` +
    `h${-across}${corner(-radius, -radius)}v${-down}${corner(radius, -radius)}z`
  )
}

/**
 * Four separate corners of a square from 4 to 20, with a gap from 8.5 to 15.5 on each side. `scan`
 * and `faceid` append their own lines, which must start with an absolute move, or they would
 * continue from the last corner at the bottom left.
 */
const viewfinder =
  'M4 8.5V6.5A2.5 2.5 0 0 1 6.5 4h2M15.5 4h2A2.5 2.5 0 0 1 20 6.5v2M20 15.5v2a2.5 2.5 0 0 1-2.5 2.5h-2M8.5 20h-2A2.5 2.5 0 0 1 4 17.5v-2'

/**
 * Two arrows, where the second is the first turned by 180 degrees around (12, 12): the tip at (21,
 * 6.5) becomes (3, 17.5). An edit to one half needs the same edit in the other, with each x and y
 * subtracted from 24. `swap` and `repost` share the path, so both icons change with it.
 */
const loopingArrows =
  'M17 2.5l4 4-4 4M3 11.5V10a3.5 3.5 0 0 1 3.5-3.5H21M7 21.5l-4-4 4-4M21 12.5V14a3.5 3.5 0 0 1-3.5 3.5H3'

/**
 * `satisfies` checks each drawing but keeps the exact keys, so that a type of the icon names can
 * be derived from this object. Parts can be joined without a separator because each starts with an
 * absolute move. A line of length .01, as in "M12 16.8v.01", shows as a dot 2 wide thanks to the
 * rounded ends. Larger dots are rings in `solid`, such as the three with radius 1.6 in `more`.
 */
export const iconDrawings = {
  check: 'M4.5 12.5l5 5L19.5 7',
  plus: 'M12 5v14M5 12h14',
  gift: `${box(3, 8, 18, 4.5, 1)}M5 12.5V19a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-6.5M12 8v13M12 8C11.2 5 9.8 3 7.8 3a2.5 2.5 0 0 0 0 5zM12 8c.8-3 2.2-5 4.2-5a2.5 2.5 0 0 1 0 5z`,
  history: 'M3.5 3.5V8H8M3.8 8A9 9 0 1 1 3 12M12 7.5V12l3.3 2',
  refresh: 'M20.5 4v5H15.5M20.3 9A8.7 8.7 0 0 0 4 9.5M3.5 20v-5h5M3.7 15A8.7 8.7 0 0 0 20 14.5',
  star: {
    shape:
      'M12 3.2L14.59 9.04L20.94 9.7L16.18 13.96L17.53 20.2L12 17L6.47 20.2L7.82 13.96L3.06 9.7L9.41 9.04z',
    fill: 'always',
  },
  warning:
    'M10.3 4.2L2.8 17.3A2 2 0 0 0 4.5 20.3h15a2 2 0 0 0 1.7-3L13.7 4.2a2 2 0 0 0-3.4 0zM12 9.5v4M12 16.8v.01',
  info: `${ring(12, 12, 9)}M12 11.5v5M12 7.8v.01`,
  'arrow-up-right': 'M6.5 17.5l11-11M8.5 6.5h9v9',
  'arrow-down-right': 'M6.5 6.5l11 11M17.5 8.5v9h-9',
  send: 'M12 20V4M5.5 10.5L12 4l6.5 6.5',
  receive: 'M12 4v16M5.5 13.5L12 20l6.5-6.5',
  shield: 'M12 21.5c5.3-1.9 8-5.2 8-9.8V5.5l-8-3-8 3v6.2c0 4.6 2.7 7.9 8 9.8z',
  search: `${ring(11, 11, 7)}M16 16l4 4`,
  scan: `${viewfinder}M4 12h16`,
  bell: 'M6 9.5a6 6 0 0 1 12 0c0 5 2.3 7 2.3 7H3.7S6 14.5 6 9.5zM9.8 20a2.5 2.5 0 0 0 4.4 0',
  'bell-off':
    'M8 5A6 6 0 0 1 18 9.5c0 1.9.3 3.4.8 4.5M16.9 16.5H3.7S6 14.5 6 9.5q0-.7.1-1.4M9.8 20a2.5 2.5 0 0 0 4.4 0M3.5 3.5l17 17',
  gear: `${ring(12, 12, 3)}M10.15 4.84L10.52 2.11A10 10 0 0 1 13.48 2.11L13.85 4.84A7.4 7.4 0 0 1 15.76 5.62L17.95 3.96A10 10 0 0 1 20.04 6.05L18.38 8.24A7.4 7.4 0 0 1 19.16 10.15L21.89 10.52A10 10 0 0 1 21.89 13.48L19.16 13.85A7.4 7.4 0 0 1 18.38 15.76L20.04 17.95A10 10 0 0 1 17.95 20.04L15.76 18.38A7.4 7.4 0 0 1 13.85 19.16L13.48 21.89A10 10 0 0 1 10.52 21.89L10.15 19.16A7.4 7.4 0 0 1 8.24 18.38L6.05 20.04A10 10 0 0 1 3.96 17.95L5.62 15.76A7.4 7.4 0 0 1 4.84 13.85L2.11 13.48A10 10 0 0 1 2.11 10.52L4.84 10.15A7.4 7.4 0 0 1 5.62 8.24L3.96 6.05A10 10 0 0 1 6.05 3.96L8.24 5.62A7.4 7.4 0 0 1 10.15 4.84z`,
  home: 'M2.5 11.5L12 3.5l9.5 8M5 9.5V18.5a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V9.5M9.5 20.5V16a2.5 2.5 0 0 1 5 0v4.5',
  market: `${box(5, 8, 2, 7, 0.5)}M6 4v4M6 15v4.5${box(11, 11, 2, 5, 0.5)}M12 7v4M12 16v4.5${box(17, 6, 2, 8, 0.5)}M18 3v3M18 14v4`,
  swap: { lines: loopingArrows },
  trade: 'M8 20V4M4.5 7.5L8 4l3.5 3.5M16 4v16M12.5 16.5L16 20l3.5-3.5',
  compass: `${ring(12, 12, 9)}M16 8l-2.3 5.7L8 16l2.3-5.7z`,
  assets: `${box(3, 7, 18, 13, 2.5)}M3 12h18M8.5 7V5.5A1.5 1.5 0 0 1 10 4h4a1.5 1.5 0 0 1 1.5 1.5V7`,
  copy: `${box(9, 9, 12, 12, 2.5)}M5.5 15A2.5 2.5 0 0 1 3 12.5v-7A2.5 2.5 0 0 1 5.5 3h7A2.5 2.5 0 0 1 15 5.5`,
  'external-link':
    'M18.5 13.5V18a2.5 2.5 0 0 1-2.5 2.5H6A2.5 2.5 0 0 1 3.5 18V8A2.5 2.5 0 0 1 6 5.5h4.5M14.5 3.5h6v6M20.5 3.5L11 13',
  translate: `${ring(12, 12, 9)}M3 12h18M12 3c2.7 2.5 4 5.5 4 9s-1.3 6.5-4 9c-2.7-2.5-4-5.5-4-9s1.3-6.5 4-9z`,
  tabs: `${box(3, 8, 13, 13, 2.5)}M8 8V3h13v13h-5`,
  sparkles: {
    shape:
      'M10 5.5Q10.9 12.1 17.5 13Q10.9 13.9 10 20.5Q9.1 13.9 2.5 13Q9.1 12.1 10 5.5zM18.5 3Q18.8 5.2 21 5.5Q18.8 5.8 18.5 8Q18.2 5.8 16 5.5Q18.2 5.2 18.5 3z',
    fill: 'always',
  },
  like: {
    shape:
      'M12 20.5C6.5 16.5 3 13 3 8.9A4.9 4.9 0 0 1 12 6.3a4.9 4.9 0 0 1 9 2.6C21 13 17.5 16.5 12 20.5z',
    fill: 'optional',
  },
  comment: 'M4.7 16.5A8.5 8.5 0 1 1 8 19.7L3.5 20.8z',
  repost: { lines: loopingArrows },
  trophy:
    'M7 3.5h10V9.5a5 5 0 0 1-10 0zM7 5.5H3.5V7A3.8 3.8 0 0 0 7.2 10.8M17 5.5h3.5V7a3.8 3.8 0 0 1-3.7 3.8M12 14.5v3M9 17.5h6M7 21h10',
  radar: { lines: `${ring(12, 12, 9)}${ring(12, 12, 5)}M12 12l6.3-6.3`, solid: ring(12, 12, 2) },
  user: `${ring(12, 8, 4.2)}M4 20.5c.5-4 3.5-6.3 8-6.3s7.5 2.3 8 6.3`,
  'user-plus': `${ring(9.5, 8, 4)}M2.5 20c.4-3.8 3-6 7-6s6.6 2.2 7 6M19 8v6M16 11h6`,
  verified: {
    shape:
      'M12 1.8L14.1 4.18L17.1 3.17L17.73 6.27L20.83 6.9L19.82 9.9L22.2 12L19.82 14.1L20.83 17.1L17.73 17.73L17.1 20.83L14.1 19.82L12 22.2L9.9 19.82L6.9 20.83L6.27 17.73L3.17 17.1L4.18 14.1L1.8 12L4.18 9.9L3.17 6.9L6.27 6.27L6.9 3.17L9.9 4.18z',
    fill: 'optional',
    lines: 'M8.3 12.2l2.6 2.6 4.8-5.3',
  },
  flag: 'M5 21.5V4c2.5-1.5 5-1.2 7.3 0s4.7 1.3 7.2 0v10.5c-2.5 1.3-4.9 1.2-7.2 0S7.5 13 5 14.5',
  more: { solid: ring(12, 5, 1.6) + ring(12, 12, 1.6) + ring(12, 19, 1.6) },
  edit: 'M11 4.5H6A2.5 2.5 0 0 0 3.5 7v11A2.5 2.5 0 0 0 6 20.5h11a2.5 2.5 0 0 0 2.5-2.5v-5M9 15l1-4 8-8a2.1 2.1 0 0 1 3 3l-8 8z',
  share: `${ring(18, 5, 2.8)}${ring(6, 12, 2.8)}${ring(18, 19, 2.8)}M8.4 10.6l7.2-4.2M8.4 13.4l7.2 4.2`,
  fuel: 'M4 20.5V5.5a2 2 0 0 1 2-2h6a2 2 0 0 1 2 2v15M2.5 20.5h13M4 10.5h10M14 13h1.5a2 2 0 0 1 2 2v2a2 2 0 0 0 4 0V9L18 5.5',
  'chevron-left': 'M15 5l-7 7 7 7',
  'chevron-down': 'M5 8.5l7 7 7-7',
  close: 'M6 6l12 12M18 6L6 18',
  backspace: 'M8.5 5H20a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H8.5L2 12zM12 9.5l5 5M17 9.5l-5 5',
  qr: {
    lines: box(3, 3, 7, 7, 1) + box(14, 3, 7, 7, 1) + box(3, 14, 7, 7, 1),
    solid: 'M14 14h2.5v2.5H14zM18.5 14H21v2.5h-2.5zM14 18.5h2.5V21H14zM18.5 18.5H21V21h-2.5z',
  },
  book: 'M19.5 16.5V3H7A2.5 2.5 0 0 0 4.5 5.5v13.25M19.5 16.5H6.75a2.25 2.25 0 0 0 0 4.5H19.5z',
  bridge: 'M2 15a10.64 10.64 0 0 1 20 0M2 15v4M7 9.2V19M12 8v11M17 9.2V19M22 15v4',
  candles: `${box(5, 7, 5, 9, 1)}M7.5 3v4M7.5 16v5${box(14, 9, 5, 6, 1)}M16.5 4.5V9M16.5 15v4`,
  'chevron-right': 'M9 5l7 7-7 7',
  doc: 'M13.5 3H7A2.5 2.5 0 0 0 4.5 5.5v13A2.5 2.5 0 0 0 7 21h10a2.5 2.5 0 0 0 2.5-2.5V9zM13.5 3v6h6M8.5 13.5h7M8.5 17h5',
  faceid: `${viewfinder}M8.5 9v1.3M15.5 9v1.3M12.2 9v3.3a1 1 0 0 1-1 1M8.7 15.7c2 1.7 4.6 1.7 6.6 0`,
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
  packet: {
    lines:
      'M7 3h10a1.5 1.5 0 0 1 1.5 1.5v15A1.5 1.5 0 0 1 17 21H7a1.5 1.5 0 0 1-1.5-1.5v-15A1.5 1.5 0 0 1 7 3zM5.5 7.5c3.8 3 9.2 3 13 0',
    solid: ring(12, 12.6, 1.8),
  },
  live: 'M12 14a2 2 0 1 0 0-4 2 2 0 0 0 0 4zM8 16a5.7 5.7 0 0 1 0-8M16 8a5.7 5.7 0 0 1 0 8M5.2 18.8a9.6 9.6 0 0 1 0-13.6M18.8 5.2a9.6 9.6 0 0 1 0 13.6',
  coin: 'M12 21a9 9 0 1 0 0-18 9 9 0 0 0 0 18zM12 7.2l4.2 4.8-4.2 4.8L7.8 12z',
} satisfies Record<string, IconDrawing | string>
