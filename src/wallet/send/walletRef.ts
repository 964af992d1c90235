import type { WalletRef } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'

/** What a signing command needs to know about the wallet it signs for. */
export const walletRef = (wallet: WalletRecord): WalletRef => ({
  id: wallet.id,
  addresses: wallet.addresses ?? {},
})
