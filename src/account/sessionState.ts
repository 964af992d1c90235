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
   * "otp": signed in with an e-mail code alone, no passkey proved on this device yet.
   * "passkey": that proof followed. Absent after every other sign-in.
   */
  tier?: string
}

export type WalletRecord = ListedWallet & {
  // Known to this device only; the service neither sends nor gets these.
  /** The keys of the wallet are on this device. Absent until the key worker has said so. */
  hasLocalShare?: boolean
  /** Families whose keys are here: "EVM", "TRX", "SOL", "BTC". */
  signableFamilies?: string[]
  /** The addresses that the keys here open. */
  keyAddresses?: string[]
  /** A private-key wallet whose recovery phrase was not written down yet. */
  seedBackupPending?: boolean
}

export type SendPrefill = { chain: string; symbol: string; tokenAddress?: string }

/** What the key worker answers about a recovery backup of every wallet. */
export type BackupReport = {
  covered?: number[]
  skippedNoShare?: { walletId: number }[]
  failed?: { walletId: number; message?: string }[]
  skipped?: { walletId: number; reason?: string }[]
}

export type BackupResult = {
  /** A code that was just issued. */
  recoveryCode?: string
  /** Wallets that a recovery code now covers. */
  done: number[]
  /** Wallets that only another device can back up. */
  pending: number[]
}

export type ExportedKey = ReturnType<typeof exportedKey>

export type ImportChoice = ImportSource & {
  selected: WalletAddress[]
  /** The private-key wallet that receives the keys, in place of a new one. */
  mergeWalletId?: number
}

export type SignInState = {
  /** Start-up has not finished. */
  loading: boolean
  /**
   * The session runs from caches: the service could not be reached at start, or it refuses the account.
   * Whoever is refused keeps the way to the keys on this phone.
   */
  offline: boolean | 'refused'
  user: SessionUser | null
  bootstrap(): Promise<void>
  retryOnline(): Promise<void>
  setSession(token: string, userId: number, email: string, tier?: string): Promise<void>
  /** Also at the service, and with the account's keys on this device. */
  deleteAccount(tempToken: string): Promise<void>
  /** `wipeKeys` also removes the account's keys from this device. */
  logout(options?: { wipeKeys?: boolean }): Promise<void>
  resetSession(): Promise<void>
}

export type WalletsState = {
  /** The active wallet. */
  wallet: WalletRecord | null
  wallets: WalletRecord[]
  /** Absent while unknown and for an account without wallets. */
  recoveryPubkeySet?: boolean
  loadWallet(): Promise<void>
  /** Shows the wallets as they were seen last. Answers whether any list of them is known. */
  loadCachedWallets(): Promise<boolean>
  /** Whether this device can sign for a wallet; undefined when that cannot be found out. */
  ensureShareChecked(walletId: number): Promise<boolean | undefined>
  switchWallet(walletId: number): Promise<void>
  renameWallet(walletId: number, name: string): Promise<void>
}

export type BalancesState = {
  /** Of the active wallet. */
  balances: BalanceRow[]
  totalUsd: number
  /** How the last request for them stands. Rows that are known already stay while it runs or fails. */
  balancesStatus: 'loading' | 'failed' | 'loaded'
  refreshBalances(): Promise<void>
  patchBalance(message: BalanceSocketMessage): void
}

export type CustodyState = {
  /** Private-key wallets whose recovery phrase was not written down yet. */
  seedPending: number[]
  loadSeedMarks(): Promise<void>
  maybeReproveAddresses(): Promise<void>
  /**
   * The signed-in user, once this device has proved to be one of theirs: threshold wallets and their
   * backup need more than an e-mail code. Fails with NoLocalPasskeyError only where there is neither a
   * passkey nor a wallet's key to make one with.
   */
  ensurePasskeySession(): Promise<SessionUser>
  /** Shows a new recovery code again whose user was interrupted before keeping it. */
  recallRecoveryCode(): Promise<void>
  /** The user has kept the code that was shown, and `proved` it by typing some of it. */
  recoveryCodeSeen(proved: boolean): Promise<void>
  /** The recovery code of a new user may be closed without proof that it was written down. */
  createWallet(isSignUp?: boolean): Promise<void>
  oneTapBackup(): Promise<BackupResult>
  /** Without the phrase where the answer was lost: its owner is reminded of it. */
  createLocalWallet(): Promise<{ walletId: number; mnemonic?: string }>
  importDiscover(source: ImportSource): Promise<WalletAddress[]>
  importCommit(choice: ImportChoice): Promise<void>
  markSeedPending(walletId: number): Promise<void>
  clearSeedPending(walletId: number): Promise<void>
  /** Without a phrase there is a reason, such as "NO_MNEMONIC". */
  exportLocalMnemonic(walletId: number): Promise<{ mnemonic?: string; reason?: string }>
  /** Threshold wallets need the recovery code. Without keys there is a reason. */
  exportLocalPrivateKeys(
    walletId: number,
    code?: string,
  ): Promise<{ keys?: ExportedKey[]; reason?: string }>
}

/** What the screens above all others (onboarding, recovery, the code dialog) show. */
export type SheetsState = {
  /** A recovery code that the user has to see. */
  pendingShowCode: string | null
  /** The dialog with it may be closed without proving that the code was written down. */
  pendingShowCodeSoft: boolean
  showOnboarding: boolean
  /** "import" begins with the phrase or key of a wallet. */
  onboardingMode: 'create' | 'add' | 'import'
  /** The handle of who invited somebody new. */
  inviter: string | null
  showRecovery: boolean
  /** Whose wallets it restores, where nobody is signed in but the address was just proved. */
  recoveryEmail: string | undefined
  /** Keeps the key workers running while nobody is signed in. */
  mpcWanted: boolean
  /** The asset that the send screen starts with. */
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

/** One concern of the store, which can see the others. */
export type SessionPart<Part> = StateCreator<SessionState, [], [], Part>

/** Without a wallet there is nothing to ask for. */
export const noBalances = {
  balances: NOT_LOADED,
  totalUsd: 0,
  balancesStatus: 'loaded',
} satisfies Partial<BalancesState>

/** Nothing of one account is left for the next. */
export const nothingLoaded = {
  wallet: null,
  wallets: [],
  ...noBalances,
  recoveryPubkeySet: undefined,
}
