/** The contract that a token key names; perpetual markets have none. */
export function contractIn(tokenKey?: string | null): string | undefined {
  const [network, contract, ...more] = tokenKey?.split(':') ?? []
  return network !== 'perp' && more.length === 0 ? contract : undefined
}
