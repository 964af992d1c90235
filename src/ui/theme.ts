import { StyleSheet } from 'react-native'
import { isLoss } from '../format/figures'
import { tc } from './tradePalette'

export const ff = {
  display: 'Sora-ExtraBold',
  bold: 'Sora-Bold',
  semi: 'Sora-SemiBold',
  body: 'Figtree-Regular',
  bodyMed: 'Figtree-Medium',
  bodySemi: 'Figtree-SemiBold',
  label: 'Figtree-SemiBold',
  mono: 'SpaceMono-Regular',
  monoBold: 'SpaceMono-Bold',
}

export const color = {
  bg: '#F4F7FC',
  surface: '#FFFFFF',
  surface2: '#EAF1F9',
  surface3: '#E1E8F1',
  border: '#E1E8F1',
  text: '#0D1526',
  muted: '#5E6B7E',
  faint: '#9AA1B2',
  primary: '#0E86F7',
  primaryH: '#0967F9',
  primaryTint: 'rgba(14,134,247,0.12)',
  onPrimary: '#FFFFFF',
  green: '#22C48A',
  red: '#FF4D5E',
  blue: '#3E6DE6',
  purple: '#8B5CF6',
  card: '#FFFFFF',
  cardBorder: '#E1E8F1',
  sub: '#5E6B7E',
  ghostBorder: '#E1E8F1',
  // For coloured text and, like `primaryH`, as a background for white text. Their contrast with white
  // is at least 4.5 to 1, unlike that of the bright colours above.
  blueInk: tc.btnBlue,
  greenInk: tc.buy,
  redInk: tc.sell,
  korri: ['#0967F9', '#1399FA', '#1CCAFB'] as const,
  korriInk: '#0A1230',
  trx: '#D94452',
}
/** Returns the colour of a gain or loss by its sign; none for "0" and for the "--" of unknown values. */
export function gainColor(figure: string): string | undefined {
  if (isLoss(figure)) return color.redInk
  return figure.startsWith('+') ? color.greenInk : undefined
}

export type Palette = typeof color
export const korriPalette = color

export const theme = {
  color,
  radius: { sm: 8, md: 12, lg: 14, xl: 22, pill: 999 },
  tabBarH: 64,
  ff,
  mono: ff.mono,
}

// The most common layouts. Spread them into a style: `{ ...inRow, gap: 8 }`.
export const inRow = { flexDirection: 'row', alignItems: 'center' } as const
export const centred = { alignItems: 'center', justifyContent: 'center' } as const
/** A circle with a centred icon or letter. */
export const square = (size: number) => ({ width: size, height: size, ...centred })
export const disc = (size: number) => ({ ...square(size), borderRadius: size / 2 })

export const S = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.bg },
  card: { backgroundColor: color.surface, borderRadius: 14, padding: 16, marginBottom: 12 },
  btnText: { color: '#fff', fontFamily: ff.bodySemi, fontSize: 15 },
  btnDisabled: { opacity: 0.5 },
  btnGhost: { backgroundColor: color.surface2 },
  btnGhostText: { color: color.text, fontFamily: ff.bodySemi, fontSize: 15 },
  input: {
    width: '100%',
    paddingVertical: 12,
    paddingHorizontal: 14,
    backgroundColor: color.surface2,
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: 10,
    color: color.text,
    fontFamily: ff.body,
    fontSize: 15,
  },
  /** Title of a section. The smaller `label` is for a group of rows or a field. */
  heading: { fontFamily: ff.bold, fontSize: 16, color: color.text },
  /** Title of a group of rows or cards without a card around them. */
  section: { fontFamily: ff.bold, fontSize: 16, marginTop: 22, marginBottom: 10 },
  /** A card with related fields. */
  fields: { backgroundColor: color.surface, borderRadius: 14, padding: 16, gap: 14 },
  label: {
    fontFamily: ff.bodySemi,
    fontSize: 12,
    color: color.muted,
    marginBottom: 6,
    letterSpacing: 0.3,
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingVertical: 14,
    borderBottomWidth: 1,
    borderBottomColor: color.border,
  },
  rowLast: { borderBottomWidth: 0 },
  balanceAmount: { fontFamily: ff.display, fontSize: 38, color: color.text, letterSpacing: -0.8 },
  /** Title and subtitle of a row. */
  name: { fontFamily: ff.bodySemi, fontSize: 15, color: color.text },
  hint: { fontSize: 13, color: color.muted },
  small: { fontSize: 12, color: color.muted },
  text: { color: color.text },
  muted: { color: color.muted },
  green: { color: color.greenInk },
  red: { color: color.redInk },
  mono: { fontFamily: ff.mono, fontSize: 12 },
  empty: { paddingVertical: 40, paddingHorizontal: 16, alignItems: 'center' },
  emptyText: { fontFamily: ff.body, color: color.muted, fontSize: 13, textAlign: 'center' },
})

/** There is only a light scheme, see "Colours" in CONTRIBUTING.md. */
const themeOfScreens = { color: korriPalette }
export const useTheme = () => themeOfScreens
const styleSets = new WeakMap<object, unknown>()

/**
 * Returns the styles that a factory creates from the palette. They are created once for all
 * components. Declare the factory at module level.
 */
export function useThemedStyles<T>(factory: (palette: Palette) => T): T {
  if (!styleSets.has(factory)) styleSets.set(factory, factory(korriPalette))
  return styleSets.get(factory) as T
}
