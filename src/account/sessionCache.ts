/** Keys for the phone, shared by all its users. */
const phoneKeys = {
  lastUser: 'vx_last_user_v1',
  activeWallet: 'vx_active_wallet_id',
  seedPending: 'vx_seed_backup_pending',
  phraseBegun: 'vx_phrase_begun',
  /** Deleted accounts whose keys may still be on this device. */
  keysToWipe: 'vx_keys_to_wipe',
  passkeyEmails: 'vx_local_pk_emails',
  conversations: 'vx_chat_convs',
  balances: (walletId: number) => `vx_bal_${walletId}`,
}

/**
 * Keys for one user. They are deleted with the account, so add every new key for a user here. A key that ends in
 * "_" is a prefix for several items.
 */
export const userKeys = {
  wallets: (userId: number) => `vx_last_wallets_${userId}`,
  noticeSnooze: (userId: number) => `vx_wallet_notice_snooze_${userId}`,
  /** Number of addresses that this device can't prove, so that the user isn't asked again. */
  unprovable: (userId: number) => `vx_unprovable_${userId}`,
  /** When the user closed a new recovery code without proof that it was written down. */
  codeUnproved: (userId: number) => `vx_code_unproved_${userId}`,
  trustedAddresses: (userId: number) => `vx_trusted_addresses_${userId}`,
  /** Hosts whose live rooms the user has entered through a link. */
  liveHosts: (userId: number) => `vx_live_hosts_${userId}`,
  /** The last coin that was sent, with its network. */
  lastSent: (userId: number) => `vx_last_sent_${userId}`,
  /** The sites that requested token approvals. */
  approvalSites: (userId: number) => `vx_approval_sites_${userId}`,
  recoveryCodeSet: (userId: number) => `vx_rec_set_${userId}`,
  /** URL of the user's avatar. */
  myPicture: (userId: number) => `vx_my_picture_${userId}`,
  /** Whether the user was asked to choose a name. */
  nameAsked: (userId: number) => `zl_name_asked_${userId}`,
  /** Stored under user ID 0 while signed out. */
  postDrafts: (userId: number) => `vx_post_drafts_${userId}`,
  /** Idempotency keys of posts and comments whose response was lost. */
  socialSending: (userId: number) => `vx_social_sending_${userId}`,
  /** Drafts of messages and comments. */
  drafts: (userId: number) => `vx_drafts_${userId}`,
  /** Messages that the service hasn't received yet. */
  chatUnsent: (userId: number) => `vx_chat_unsent_${userId}`,
  /** The last unfinished red packet of each kind. */
  potBegun: (userId: number) => `begun_payment_${userId}_`,
  /** Written by earlier versions: unfinished payments, and payments for red packets. */
  paymentBegun: (userId: number) => `vx_payment_begun_${userId}`,
  packetPayments: (userId: number) => `rp_fund_tx_${userId}_`,
}

/** Keys shared by all users of the phone, but deleted with any account. */
export const sharedKeys = {
  /** Batches of calls from DApps. */
  dappCalls: 'vx_dapp_calls_v1',
  /** Red-packet withdrawals that the service doesn't know yet, one item for each. */
  withdrawals: 'rp_claim_tx_',
}

/** Lists shared by all users of the phone. Each entry contains its `userId`. */
export const sharedLists = {
  /** Written by earlier versions: the accounts that signed in on this phone. */
  accountsHere: 'vx_accounts_here',
  /** Payments for gas credit that haven't been credited yet. */
  pendingCredits: 'gaspack.pendingCredits.v1',
}

/** Storage keys of everything that the app caches. */
export const cacheKey = { ...phoneKeys, ...userKeys, ...sharedKeys, ...sharedLists }
