/*
 * Draws coin logos as SVG: a white sign on a disc that shades from the coin's color to a darker
 * tone. Coins with an entry in the table of signs get a drawn symbol, and other known coins get
 * letters of their ticker. The two lookups at the end translate folder names and ticker symbols
 * into coin IDs, the kind of key that the drawing function takes.
 */
import { coinById, coinBySymbol } from '../wallet/coins'

/**
 * Draws a path as a white line with round ends. The width is in units of the 64 by 64 grid.
 */
const stroke = (path: string, width = 3.5) =>
  `<path d="${path}" fill="none" stroke="#fff" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`
/**
 * Fills a path with white. A lower opacity lets the disc shine through, which sets the facets of a
 * sign apart, as in the ethereum one.
 */
const fill = (path: string, opacity = 1) => `<path d="${path}" fill="#fff" opacity="${opacity}"/>`

/** Symbols on a circle of 64 by 64. Other coins show their first letters. */
const signs: Record<string, string> = {
  bitcoin: `<g transform="rotate(12 32 32)">${stroke(
    'M25 20h10.500a6 6 0 0 1 0 12H25zM25 32h12a6 6 0 0 1 0 12H25zM21 20h4M21 44h4M29 15v5M35 15v5M29 44v5M35 44v5',
    4,
  )}</g>`,
  ethereum:
    fill('M32 10v30.500L17.5 32.500z', 0.75) +
    fill('M32 10 46.5 32.5 32 40.500z') +
    fill('M17.5 35.5 32 43.500V54z', 0.75) +
    fill('M46.5 35.5 32 43.500V54z'),
  binancecoin: fill(
    'M32 26.5 37.5 32 32 37.5 26.5 32zM32 13l11.5 11.5-4.5 4.5-7-7-7 7-4.5-4.500zM32 51 20.5 39.5 25 35l7 7 7-7 4.5 4.500zM17.5 27.5 22 32l-4.5 4.500L13 32zM46.5 27.5 51 32l-4.5 4.500L42 32z',
  ),
  solana:
    fill('M21.5 18H49l-6.5 6.500H15z') +
    fill('M15 28.800h27.500L49 35.300H21.500z', 0.85) +
    fill('M21.5 39.500H49L42.5 46H15z'),
  tron: stroke(
    'M15 16.5 42.5 22 50 29.5 30.5 51zM15 16.5 33 32.5 50 29.500M42.5 22 33 32.5 30.5 51',
    3,
  ),
  tether:
    fill('M18 16.500h28v7H35.500v24h-7v-24H18z') +
    `<ellipse cx="32" cy="30.5" rx="17" ry="4.2" fill="none" stroke="#fff" stroke-width="2.6"/>`,
  'usd-coin':
    stroke('M26 12.500a20.5 20.5 0 0 0 0 39M38 12.500a20.5 20.5 0 0 1 0 39') +
    stroke(
      'M38 26.500c0-3-2.7-4.8-6-4.800s-6 1.8-6 4.900c0 6.6 12 4.2 12 10.8 0 3-2.7 4.9-6 4.900s-6-1.8-6-4.800M32 18v3.500M32 42.500V46',
    ),
  dai: stroke('M22 18h9c9 0 14.5 5.5 14.5 14S40 46 31 46h-9zM17 28.500h30M17 35.500h30', 3.2),
  ripple: stroke(
    'M16 17.500l9.5 9a9.5 9.5 0 0 0 13 0l9.5-9M16 46.500l9.5-9a9.5 9.5 0 0 1 13 0l9.5 9',
    4.5,
  ),
  dogecoin: stroke('M25 17.500h6.500C41 17.5 46 23 46 32s-5 14.5-14.5 14.500H25zM19 32h14', 4.5),
  litecoin: stroke('M31 16l-7.5 31H44M20 37l16-6.5', 4.8),
  'polygon-ecosystem-token': stroke(
    'M25 40l-8-4.600v-9.200l8-4.6 8 4.600v11.600l6 3.4 8-4.600v-9.200l-8-4.6-4 2.3',
  ),
  'avalanche-2': fill('M32.5 14 13 48h13l11-19.500zM41.5 34.5 33.8 48H50z'),
  sui: stroke(
    'M32 12.500c7.5 9.5 13 16 13 23.500a13 13 0 0 1-26 0c0-7.5 5.5-14 13-23.500zM20 34c6-4 10 5 24 1',
  ),
  'the-open-network': stroke('M16.5 19.500h31L32 48zM32 19.500V48', 4),
}

/**
 * Expects "#" and six hex digits, and scales each channel to 72 percent. For example, "#ff8000"
 * becomes "#b85c00": 255 gives 184 (b8), 128 gives 92 (5c), and 0 is padded to "00". Without the
 * padding, a small channel would make the color too short.
 */
const darker = (color: string) =>
  `#${[1, 3, 5]
    .map((at) => Math.round(Number.parseInt(color.slice(at, at + 2), 16) * 0.72))
    .map((part) => part.toString(16).padStart(2, '0'))
    .join('')}`

/** Returns a coin's logo as SVG. Undefined for unknown coins. */
export function coinLogo(id: string): string | undefined {
  // This check comes before the table of signs is read, so an ID that is no known coin never
  // reaches that lookup.
  const coin = coinById(id)
  if (!coin) return undefined
  // Symbols of up to three characters are shown whole, and longer ones as their first character:
  // "UNI" stays, "LINK" becomes "L".
  const letters = coin.symbol.length > 3 ? coin.symbol.slice(0, 1) : coin.symbol
  // Indexed by the number of letters, so more letters get a smaller font: one gets 30, two get 24
  // and three get 19.
  const size = [30, 30, 24, 19][letters.length]
  const sign =
    signs[id] ??
    `<text x="32" y="33" text-anchor="middle" dominant-baseline="central" fill="#fff" font-family="Helvetica, Arial, sans-serif" font-weight="700" font-size="${size}">${letters}</text>`
  // The image is twice the size of its grid. The disc touches the edges, and the corners outside
  // it stay transparent.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128" viewBox="0 0 64 64"><defs><linearGradient id="disc" x1="0" y1="0" x2="0.6" y2="1"><stop offset="0" stop-color="${coin.color}"/><stop offset="1" stop-color="${darker(coin.color)}"/></linearGradient></defs><circle cx="32" cy="32" r="32" fill="url(#disc)"/>${sign}</svg>`
}

/** Folders of the logo repository whose names differ from the coin's ID. */
const folders: Record<string, string> = {
  smartchain: 'binancecoin',
  binance: 'binancecoin',
  opbnb: 'binancecoin',
  polygon: 'polygon-ecosystem-token',
  avalanchec: 'avalanche-2',
  doge: 'dogecoin',
  ton: 'the-open-network',
  injective: 'injective-protocol',
}

/**
 * Names without an entry pass through unchanged, so "doge" gives "dogecoin" and "ethereum" stays.
 * The result is not checked against the known coins; the logo function returns undefined for an
 * unknown one.
 */
export const coinOfFolder = (folder: string) => folders[folder] ?? folder
/**
 * Gives an empty string for an unknown symbol, so the result is a string in either case.
 */
export const coinOfSymbol = (symbol: string) => coinBySymbol(symbol)?.id ?? ''
