type Widget = { onramperBase: string; onramperKey: string }

/**
 * Returns the URL of the page that sells coins, in the app's colors. The coins are sent to the
 * address.
 */
export function buyPage({ onramperBase, onramperKey }: Widget, evmAddress?: string): string {
  const parameters = [
    'themeName=dark',
    'containerColor=0a0e1a',
    'primaryColor=f0b90b',
    'secondaryColor=131826',
    'cardColor=131826',
    'borderRadius=12px',
    `apiKey=${encodeURIComponent(onramperKey)}`,
    'defaultCrypto=USDT',
    'onlyCryptos=usdt,usdc,eth,bnb',
  ]
  if (evmAddress) parameters.push(`wallet=USDT_BSC:${evmAddress}`)
  return `${onramperBase}?${parameters.join('&')}`
}
