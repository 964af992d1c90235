/*
 * Builds one zustand store by spreading five parts into a single state object. The parts receive
 * the same set and get, so one part can call another's methods through get(), as the custody part
 * does to show a recovery code. Loading the module also installs the sign guards.
 */
import { create, type StoreApi } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { showMessage } from '../ui/dialogs'
import { localizeMsg } from '../ui/humanError'
import { balancesPart } from './sessionBalances'
import { custodyPart } from './sessionCustody'
import { installSignGuards } from './sessionGuards'
import { signInPart } from './sessionSignIn'
import type { SessionPart, SessionState, SheetsState } from './sessionState'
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

const sheetsPart: SessionPart<SheetsState> = (set, get) => ({
  pendingShowCode: null,
  pendingShowCodeSoft: false,
  showOnboarding: false,
  onboardingMode: 'create',
  inviter: null,
  showRecovery: false,
  recoveryEmail: undefined,
  mpcWanted: false,
  sendPrefill: null,

  // Both fields change in one update. Leaving out soft resets it to false, so a code shown at
  // sign-up doesn't affect the next one.
  setPendingShowCode: (code, soft = false) =>
    set({ pendingShowCode: code, pendingShowCodeSoft: soft }),
  // Omitted arguments reset the mode to 'create' and the inviter to null, so nothing remains from
  // an earlier opening.
  openOnboarding(mode = 'create', inviter = null) {
    const { user, wallet, offline } = get()
    // The wallets could not be loaded. The user would create a second one by mistake.
    if (user && !wallet && offline)
      return void showMessage(localizeMsg('加载失败,请检查网络后重试'))
    set({ showOnboarding: true, onboardingMode: mode, inviter })
  },
  closeOnboarding: () => set({ showOnboarding: false }),
  // Without an argument, this overwrites the previous e-mail with undefined. Closing keeps it.
  openRecovery: (recoveryEmail) => set({ showRecovery: true, recoveryEmail }),
  closeRecovery: () => set({ showRecovery: false }),
  setMpcWanted: (isWanted) => set({ mpcWanted: isWanted }),
  setSendPrefill: (prefill) => set({ sendPrefill: prefill }),
})

/**
 * The call signature requires a selector, so a component can't subscribe to the whole state by
 * accident.
 */
type Store = StoreApi<SessionState> & (<Part>(partOf: (session: SessionState) => Part) => Part)

/** The signed-in user, their wallets and balances. Select single fields: each balance update changes the state. */
export const useSession: Store = create<SessionState>()((...store) => ({
  ...signInPart(...store),
  ...walletsPart(...store),
  ...balancesPart(...store),
  ...custodyPart(...store),
  ...sheetsPart(...store),
}))

/** Selects several fields by name. */
export const useSessionOf = <Name extends keyof SessionState>(...names: Name[]) =>
  useSession(
    useShallow(
      (session) =>
        Object.fromEntries(names.map((name) => [name, session[name]])) as Pick<SessionState, Name>,
    ),
  )

// Passes the getter, not a snapshot, so the guards can read the current state at any time. The
// store must exist first.
installSignGuards(useSession.getState)
