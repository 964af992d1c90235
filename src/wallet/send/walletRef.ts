import type { WalletRef } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'

/** The part of a wallet that the signing commands need. */
export const walletRef = (wallet: WalletRecord): WalletRef => ({
  id: wallet.id,
  addresses: wallet.addresses ?? {},
})
