import type { WalletRef } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'

/** What a signing command needs to know about the wallet it signs for. */
export const walletRef = (wallet: WalletRecord): WalletRef => ({
  id: wallet.id,
  addresses: wallet.addresses ?? {},
  publicKey: wallet.publicKey,
  musig2ServerPubkey: wallet.musig2ServerPubkey,
  musig2AggPubkey: wallet.musig2AggPubkey,
})
