/*
 * Matches an address against the user's own wallets to give it a name and a destination.
 */
import { useNavigation } from '@react-navigation/native'
import { useSession, type WalletRecord } from '../account/session'
import { normalAddress } from '../chains/tokenKeys'
import { recognizableAddress } from '../format/shortAddress'

/**
 * Both sides are normalised, so different spellings of an address can match. The first matching
 * wallet wins.
 */
export const walletWith = (wallets: readonly WalletRecord[], address?: string | null) =>
  wallets.find(({ addresses }) =>
    Object.values(addresses ?? {}).some((each) => normalAddress(each) === normalAddress(address)),
  )

/** Returns the name of the user's wallet with this address, and a function that opens it. */
export function usePayee(address?: string | null) {
  const { navigate } = useNavigation()
  const wallet = useSession(({ wallets }) => walletWith(wallets, address))
  return {
    wallet,
    name: wallet?.label || recognizableAddress(address ?? ''),
    // The switch isn't awaited before navigating. Without a matching wallet this just goes home.
    open() {
      if (wallet) void useSession.getState().switchWallet(wallet.id)
      navigate('Tabs', { screen: 'home' }, { pop: true })
    },
  }
}
