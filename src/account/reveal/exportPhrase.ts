import { useSession } from '../session'

/** The wallet's recovery phrase. Fails with the sentence for its absence. */
export async function exportPhrase(
  walletId: number,
  absence: { singleKey: string; notHere: string },
): Promise<string> {
  const { mnemonic, reason } = await useSession.getState().exportLocalMnemonic(walletId)
  if (mnemonic) return mnemonic
  throw new Error(reason === 'NO_MNEMONIC' ? absence.singleKey : absence.notHere)
}
