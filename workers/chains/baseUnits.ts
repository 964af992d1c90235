/**
 * Whole units as typed ("0.5") to the chain's base units. Digits beyond the token's decimals are
 * cut, not rounded: never pay more than was typed.
 */
export function baseUnits(amountText: string, decimals: number): bigint {
  const [, whole = '', fraction = ''] = /^(\d*)\.?(\d*)$/.exec(amountText.trim()) ?? []
  if (!whole && !fraction) throw new Error('金额格式不正确')
  const units = BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, '0'))
  if (units === 0n) throw new Error('金额太小,无法转账')
  return units
}
