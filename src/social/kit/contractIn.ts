/** Returns the contract in a token key. Perpetual markets have none. */
export function contractIn(tokenKey?: string | null): string | undefined {
  const [network, contract, ...more] = tokenKey?.split(':') ?? []
  return network !== 'perp' && more.length === 0 ? contract : undefined
}
