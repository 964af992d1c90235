/** The perpetual market that a token key names ("perp:BTC"), or else its symbol ("BTC-PERP"). */
export function perpNameFrom(tokenKey?: string | null, symbol?: string | null): string {
  const name = /^perp:/i.test(tokenKey ?? '')
    ? (tokenKey ?? '').slice('perp:'.length)
    : (symbol ?? '').trim().replace(/[-/](USDT|USD|PERP)$/i, '')
  return name.trim().toUpperCase()
}
