/** Which hash the signature covers. */
export type Hashing = 'keccak256' | 'sha256' | 'doubleSha256'

export type EcdsaSignature = { r: bigint; s: bigint; recovery: 0 | 1 }

/**
 * One wallet's keys as the transaction code sees them. The threshold page signs together with the
 * service, the private-key page alone; everything else is the same for both.
 *
 * `address` picks the key where a family has several addresses.
 */
export type Signer = {
  addresses: Record<string, string>
  /** 33-byte compressed key (EVM, TRX, BTC), 32-byte x-only output key (BTC_TR), 32-byte Ed25519 key (SOL, SUI). */
  publicKey(family: string, address?: string): Promise<Uint8Array>
  /** EVM, TRX and BTC. The bytes travel with the request, so that a co-signer sees what it signs. */
  ecdsa(
    family: 'EVM' | 'TRX' | 'BTC',
    bytes: Uint8Array,
    hashing: Hashing,
    address?: string,
  ): Promise<EcdsaSignature>
  /** 64-byte key-path signature that fits the BTC_TR address. */
  schnorr(digest: Uint8Array, address?: string): Promise<Uint8Array>
  /** 64-byte Ed25519 signature. */
  eddsa(family: 'SOL' | 'SUI', message: Uint8Array, address?: string): Promise<Uint8Array>
}
