/** The key under which a token's badge is looked up. Native coins and perpetual markets have none. */
export function contractKeyOf(tokenKey?: string | null): string | null {
  const [, chain, contract] = tokenKey?.toLowerCase().match(/^([^:]+):(.+)$/s) ?? []
  if (!chain || !contract) return null
  return /^0x[0-9a-f]{40}$/.test(contract) || contract.length >= 30 ? `${chain}:${contract}` : null
}
