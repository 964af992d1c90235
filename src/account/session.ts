import { create, type StoreApi } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { balancesPart } from './sessionBalances'
import { custodyPart } from './sessionCustody'
import { installSignGuards } from './sessionGuards'
import { sheetsPart } from './sessionSheets'
import { signInPart } from './sessionSignIn'
import type { SessionState } from './sessionState'
import { walletsPart } from './sessionWallets'

export type { ImportSource } from '../../workers/privatekey/commands'
export type { WalletAddress } from '../api/account'
export type {
  BackupReport,
  BackupResult,
  ExportedKey,
  ImportChoice,
  SendPrefill,
  SessionState,
  SessionUser,
  WalletRecord,
} from './sessionState'

type Store = StoreApi<SessionState> & (<Part>(partOf: (session: SessionState) => Part) => Part)

/**
 * Who is signed in, which wallets the account has and what the active one holds. Nobody reads it whole,
 * and so is drawn anew at every change of a balance.
 */
export const useSession: Store = create<SessionState>()((...store) => ({
  ...signInPart(...store),
  ...walletsPart(...store),
  ...balancesPart(...store),
  ...custodyPart(...store),
  ...sheetsPart(...store),
}))

/** Some of it, by name. */
export const useSessionOf = <Name extends keyof SessionState>(...names: Name[]) =>
  useSession(
    useShallow(
      (session) =>
        Object.fromEntries(names.map((name) => [name, session[name]])) as Pick<SessionState, Name>,
    ),
  )

installSignGuards(useSession.getState)
