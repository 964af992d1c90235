type Gradient = readonly [string, string]

/** Colours of screens that move money. */
export const tc = {
  pageBg: '#F6F8FC',
  card: '#EDF2FB',
  /** Dividers in card colours take `segTrack` while this is transparent. */
  cardBorder: 'transparent',
  surface: '#FFFFFF',
  sheetBg: '#F7F9FD',
  text: '#0B1B33',
  sub: '#526071',
  faint: '#7F8DA3',
  btnBlue: '#1B5FD4',
  btnGrad: ['#2C6BE2', '#4B8FF5'] as Gradient,
  link: '#3889FF',
  onBlue: '#FFFFFF',
  quietBtn: '#DCE8FC',
  buy: '#0A7D4B',
  sell: '#D4244A',
  buyTint: 'rgba(10,125,75,0.12)',
  sellTint: 'rgba(212,36,74,0.12)',
  // Text colours on these two and on `safeBg`, where `buy` and `sell` have too little contrast.
  buyOnTint: '#076E45',
  sellOnTint: '#C21C3B',
  buyGrad: ['#0B8150', '#0A6E43'] as Gradient,
  sellGrad: ['#DA2A50', '#C21E42'] as Gradient,
  segTrack: '#E4E9F2',
  segActive: '#FFFFFF',
  segActiveText: '#1B5FD4',
  segText: '#526071',
  chipBg: '#E8F0FE',
  chipText: '#1B5FD4',
  warnBg: 'rgba(196,138,30,0.12)',
  warnText: '#8A5A12',
  safeBg: 'rgba(10,125,75,0.10)',
  safeText: '#0A7D4B',
  grab: '#C7DBFF',
  closeBg: '#E6E9EF',
  closeIcon: '#526071',
  inputBg: '#D9E2EF',
  stepBg: '#E3EBFA',
}

export type TradePalette = typeof tc

/** By colour scheme. There is only one. */
export const TRADE = { light: tc, dark: tc }

export const TR = { radius: { card: 14, pill: 23, chip: 10, sm: 8, xs: 3, sheet: 22 } }

export const useTradeColors = () => tc
