/** Returns the perpetual market that a token key ("perp:BTC") or a symbol ("BTC-PERP") names. */
export function perpNameFrom(tokenKey?: string | null, symbol?: string | null): string {
  const name = /^perp:/i.test(tokenKey ?? '')
    ? (tokenKey ?? '').slice('perp:'.length)
    : (symbol ?? '').trim().replace(/[-/](USDT|USD|PERP)$/i, '')
  return name.trim().toUpperCase()
}
