/*
 * Keeps what the sheets show and the values they open with. The setters simply overwrite these
 * fields, except that opening onboarding first consults the user, wallet and connection held by
 * other slices.
 */
import { Alert } from '../platform/alert'
import { localizeMsg } from '../ui/humanError'
import type { SessionPart, SheetsState } from './sessionState'

export const sheetsPart: SessionPart<SheetsState> = (set, get) => ({
  pendingShowCode: null,
  pendingShowCodeSoft: false,
  showOnboarding: false,
  onboardingMode: 'create',
  inviter: null,
  showRecovery: false,
  recoveryEmail: undefined,
  mpcWanted: false,
  sendPrefill: null,

  // Both fields change together, so a code passed without `soft` can't inherit the flag of an
  // earlier one.
  setPendingShowCode: (code, soft = false) =>
    set({ pendingShowCode: code, pendingShowCodeSoft: soft }),
  openOnboarding(mode = 'create', inviter = null) {
    const { user, wallet, offline } = get()
    // There may be wallets that could not be loaded: nobody should make another for want of them.
    if (user && !wallet && offline) return Alert.alert(localizeMsg('加载失败,请检查网络后重试'))
    set({ showOnboarding: true, onboardingMode: mode, inviter })
  },
  closeOnboarding: () => set({ showOnboarding: false }),
  openRecovery: (recoveryEmail) => set({ showRecovery: true, recoveryEmail }),
  // The address stays until the next opening, which replaces it, with undefined if none is given.
  closeRecovery: () => set({ showRecovery: false }),
  setMpcWanted: (wanted) => set({ mpcWanted: wanted }),
  setSendPrefill: (prefill) => set({ sendPrefill: prefill }),
})
