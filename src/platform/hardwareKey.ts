/**
 * Signing keys that never leave the device's security chip. No module of this app reaches that chip
 * yet, so both calls fail and whoever asks falls back to a key in the secure store.
 */
export const hardwareKey = {
  /** Creates a P-256 key and answers its uncompressed point in base64. */
  async generate(_id: string): Promise<string> {
    throw new Error('no hardware key store')
  },
  /** Answers the DER signature over base64 data, in base64, after the chip's own prompt. */
  async sign(_id: string, _dataB64: string): Promise<string> {
    throw new Error('no hardware key store')
  },
}
