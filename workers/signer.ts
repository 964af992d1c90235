/** The hash function of an ECDSA signature. */
export type Hashing = 'keccak256' | 'sha256' | 'doubleSha256'

export type EcdsaSignature = { r: bigint; s: bigint; recovery: 0 | 1 }

/**
 * Signs with the keys of one wallet. The threshold page does this together with the service, the private-key
 * page alone. `address` selects the key if a chain family has several addresses.
 */
export type Signer = {
  addresses: Record<string, string>
  /** 33-byte compressed key (EVM, TRX, BTC), 32-byte x-only output key (BTC_TR), 32-byte Ed25519 key (SOL, SUI). */
  publicKey(family: string, address?: string): Promise<Uint8Array>
  /** Takes the full data instead of its hash, so that the service sees what it signs. */
  ecdsa(
    family: 'EVM' | 'TRX' | 'BTC',
    bytes: Uint8Array,
    hashing: Hashing,
    address?: string,
  ): Promise<EcdsaSignature>
  /** Returns a 64-byte key-path signature for the BTC_TR address. */
  schnorr(digest: Uint8Array, address?: string): Promise<Uint8Array>
  /** Returns a 64-byte Ed25519 signature. */
  eddsa(family: 'SOL' | 'SUI', message: Uint8Array, address?: string): Promise<Uint8Array>
}
