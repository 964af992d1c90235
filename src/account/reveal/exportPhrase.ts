import { useSession } from '../session'

/** Returns the wallet's recovery phrase. Throws an error for the user if there is none. */
export async function exportPhrase(
  walletId: number,
  absence: { singleKey: string; otherDevice: string },
): Promise<string> {
  const { mnemonic, reason } = await useSession.getState().exportLocalMnemonic(walletId)
  if (mnemonic) return mnemonic
  throw new Error(reason === 'NO_MNEMONIC' ? absence.singleKey : absence.otherDevice)
}
