/** Encodes an unsigned integer or an address as a 32-byte ABI word. */
export function padUint(value: bigint | number | string): string {
  return BigInt(value).toString(16).padStart(64, '0')
}
