import type { StateCreator } from 'zustand'
import type { ImportSource } from '../../workers/privatekey/commands'
import type { exportedKey } from '../../workers/privatekey/derive'
import type { ListedWallet, WalletAddress } from '../api/account'
import type { BalanceSocketMessage } from '../wallet/balances/balanceSocket'
import { type BalanceRow, NOT_LOADED } from '../wallet/balances/fetchBalances'

export type SessionUser = {
  id: number
  email: string
  /**
   * "otp": signed in by e-mail code only. "passkey": confirmed with a passkey afterwards. Absent for other
   * sign-ins.
   */
  tier?: string
}

export type WalletRecord = ListedWallet & {
  // These fields exist only on this device and are never sent to the service.
  /** Whether the wallet's keys are on this device. Absent until the key page has answered. */
  hasLocalShare?: boolean
  /** Chain families with keys on this device: "EVM", "TRX", "SOL", "BTC". */
  signableFamilies?: string[]
  /** The addresses of the keys on this device. */
  keyAddresses?: string[]
  /** Whether the recovery phrase of a private-key wallet still has to be written down. */
  seedBackupPending?: boolean
}

export type SendPrefill = { chain: string; symbol: string; tokenAddress?: string }

/** The key page's result of backing up all wallets. */
export type BackupReport = {
  covered?: number[]
  skippedNoShare?: { walletId: number }[]
  failed?: { walletId: number; message?: string }[]
  skipped?: { walletId: number; reason?: string }[]
}

export type BackupResult = {
  /** Set if a new code was created. */
  recoveryCode?: string
  /** Wallets that the recovery code can restore now. */
  done: number[]
  /** Wallets that only another device can back up. */
  pending: number[]
}

export type ExportedKey = ReturnType<typeof exportedKey>

export type ImportChoice = ImportSource & {
  selected: WalletAddress[]
  /** An existing private-key wallet to add the keys to, instead of creating one. */
  mergeWalletId?: number
}

export type SignInState = {
  /** True until the app has started. */
  loading: boolean
  /**
   * The app shows cached data, because the service can't be reached or refuses the account ("refused"). Users
   * who are refused can still export the keys on this phone.
   */
  offline: boolean | 'refused'
  user: SessionUser | null
  bootstrap(): Promise<void>
  retryOnline(): Promise<void>
  setSession(token: string, userId: number, email: string, tier?: string): Promise<void>
  /** Deletes the account in the service and its keys on this device. */
  deleteAccount(tempToken: string): Promise<void>
  /** `wipeKeys` also deletes the account's keys on this device. */
  logout(options?: { wipeKeys?: boolean }): Promise<void>
  resetSession(): Promise<void>
}

export type WalletsState = {
  /** The active wallet. */
  wallet: WalletRecord | null
  wallets: WalletRecord[]
  /** Whether the account has a recovery code. Absent while unknown, and without wallets. */
  recoveryPubkeySet?: boolean
  loadWallet(): Promise<void>
  /** Shows the cached wallets. Returns whether there was a cached list. */
  loadCachedWallets(): Promise<boolean>
  /** Returns whether this device can sign for a wallet, or undefined if the check fails. */
  ensureShareChecked(walletId: number): Promise<boolean | undefined>
  switchWallet(walletId: number): Promise<void>
  renameWallet(walletId: number, name: string): Promise<void>
}

export type BalancesState = {
  /** Balances of the active wallet. */
  balances: BalanceRow[]
  totalUsd: number
  /** Status of the last request. The known rows stay while it runs or if it fails. */
  balancesStatus: 'loading' | 'failed' | 'loaded'
  refreshBalances(): Promise<void>
  patchBalance(message: BalanceSocketMessage): void
}

export type CustodyState = {
  /** IDs of private-key wallets whose recovery phrase still has to be written down. */
  seedPending: number[]
  loadSeedMarks(): Promise<void>
  maybeReproveAddresses(): Promise<void>
  /**
   * Confirms an e-mail sign-in with the passkey and returns the user. Required before threshold wallets are
   * created or backed up. Throws NoLocalPasskeyError if this device has neither a passkey nor a wallet key to
   * create one with.
   */
  ensurePasskeySession(): Promise<SessionUser>
  /** Shows a new recovery code again if the user was interrupted before writing it down. */
  recallRecoveryCode(): Promise<void>
  /** Called when the user closes the dialog with the code. `proved`: they typed parts of it. */
  recoveryCodeSeen(proved: boolean): Promise<void>
  /** `isSignUp`: the dialog with the recovery code doesn't ask for proof that it was written down. */
  createWallet(isSignUp?: boolean): Promise<void>
  oneTapBackup(): Promise<BackupResult>
  /** `mnemonic` is absent if the response was lost. The user is reminded to write it down later. */
  createLocalWallet(): Promise<{ walletId: number; mnemonic?: string }>
  importDiscover(source: ImportSource): Promise<WalletAddress[]>
  importCommit(choice: ImportChoice): Promise<void>
  markSeedPending(walletId: number): Promise<void>
  clearSeedPending(walletId: number): Promise<void>
  /** Returns a `reason` such as "NO_MNEMONIC" if there is no phrase. */
  exportLocalMnemonic(walletId: number): Promise<{ mnemonic?: string; reason?: string }>
  /** Threshold wallets need the recovery code. Returns a `reason` if there are no keys. */
  exportLocalPrivateKeys(
    walletId: number,
    code?: string,
  ): Promise<{ keys?: ExportedKey[]; reason?: string }>
}

/** State of the sheets above all screens: onboarding, recovery and the dialog with the recovery code. */
export type SheetsState = {
  /** A new recovery code to show. */
  pendingShowCode: string | null
  /** The dialog can be closed without proof that the code was written down. */
  pendingShowCodeSoft: boolean
  showOnboarding: boolean
  /** "import" starts with the form for a recovery phrase or private key. */
  onboardingMode: 'create' | 'add' | 'import'
  /** The handle of the user whose invitation link was opened. */
  inviter: string | null
  showRecovery: boolean
  /** The account to restore if nobody is signed in. Its e-mail address was just verified. */
  recoveryEmail: string | undefined
  /** Keeps the key pages open while nobody is signed in. */
  mpcWanted: boolean
  /** The asset that is preselected on the send screen. */
  sendPrefill: SendPrefill | null
  setPendingShowCode(code: string | null, soft?: boolean): void
  openOnboarding(mode?: SheetsState['onboardingMode'], inviter?: string | null): void
  closeOnboarding(): void
  openRecovery(email?: string): void
  closeRecovery(): void
  setMpcWanted(wanted: boolean): void
  setSendPrefill(prefill: SendPrefill | null): void
}

export type SessionState = SignInState & WalletsState & BalancesState & CustodyState & SheetsState

/** One slice of the store. It can access the others. */
export type SessionPart<Part> = StateCreator<SessionState, [], [], Part>

/** Balances of an account without a wallet. */
export const noBalances = {
  balances: NOT_LOADED,
  totalUsd: 0,
  balancesStatus: 'loaded',
} satisfies Partial<BalancesState>

/** Resets everything that belongs to an account. */
export const emptyAccount = {
  wallet: null,
  wallets: [],
  ...noBalances,
  recoveryPubkeySet: undefined,
}
