import type { SessionPart, SheetsState } from './sessionState'

export const sheetsPart: SessionPart<SheetsState> = (set) => ({
  pendingShowCode: null,
  pendingShowCodeSoft: false,
  showOnboarding: false,
  onboardingMode: 'create',
  showRecovery: false,
  mpcWanted: false,
  sendPrefill: null,

  setPendingShowCode: (code, soft = false) =>
    set({ pendingShowCode: code, pendingShowCodeSoft: soft }),
  openOnboarding: (mode = 'create') => set({ showOnboarding: true, onboardingMode: mode }),
  closeOnboarding: () => set({ showOnboarding: false }),
  openRecovery: () => set({ showRecovery: true }),
  closeRecovery: () => set({ showRecovery: false }),
  setMpcWanted: (wanted) => set({ mpcWanted: wanted }),
  setSendPrefill: (prefill) => set({ sendPrefill: prefill }),
})
