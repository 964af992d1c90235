/**
 * Signing keys in the device's security chip. Not implemented yet: both functions throw, and callers use a
 * key in the secure store instead.
 */
export const hardwareKey = {
  /** Creates a P-256 key. Returns the uncompressed public key in base64. */
  async generate(_id: string): Promise<string> {
    throw new Error('no hardware key store')
  },
  /** Signs base64 data after the system's prompt. Returns the DER signature in base64. */
  async sign(_id: string, _dataB64: string): Promise<string> {
    throw new Error('no hardware key store')
  },
}
