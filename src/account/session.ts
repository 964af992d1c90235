import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { balancesPart } from './sessionBalances'
import { custodyPart } from './sessionCustody'
import { installSignGuards } from './sessionGuards'
import { sheetsPart } from './sessionSheets'
import { signInPart } from './sessionSignIn'
import type { SessionState } from './sessionState'
import { walletsPart } from './sessionWallets'

export type { WalletAddress } from '../api/account'
export type {
  BackupReport,
  BackupResult,
  ExportedKey,
  ImportChoice,
  ImportSource,
  SendPrefill,
  SessionState,
  SessionUser,
  WalletRecord,
} from './sessionState'

/** Who is signed in, which wallets the account has and what the active one holds. */
export const useSession = create<SessionState>()((...store) => ({
  ...signInPart(...store),
  ...walletsPart(...store),
  ...balancesPart(...store),
  ...custodyPart(...store),
  ...sheetsPart(...store),
}))

/** Some of it: who reads the whole session is drawn anew at every change of a balance. */
export const useSessionOf = <Name extends keyof SessionState>(...names: Name[]) =>
  useSession(
    useShallow(
      (session) =>
        Object.fromEntries(names.map((name) => [name, session[name]])) as Pick<SessionState, Name>,
    ),
  )

installSignGuards(useSession.getState)
