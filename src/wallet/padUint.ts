/** One word of contract call data: an unsigned integer, or an address in its "0x" form. */
export function padUint(value: bigint | number | string): string {
  return BigInt(value).toString(16).padStart(64, '0')
}
