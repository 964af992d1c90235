/** For this phone, whoever uses it. */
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
 * What is kept for one user. All of it is forgotten with the account, so whatever is kept for a user
 * belongs into this table and nowhere else. A name that ends in "_" begins those of several items.
 */
export const userKeys = {
  wallets: (userId: number) => `vx_last_wallets_${userId}`,
  noticeSnooze: (userId: number) => `vx_wallet_notice_snooze_${userId}`,
  /** How many addresses could not be proved here, so that nobody is asked for them again. */
  unprovable: (userId: number) => `vx_unprovable_${userId}`,
  /** When a new recovery code was waved through, without proof that it was written down. */
  codeUnproved: (userId: number) => `vx_code_unproved_${userId}`,
  trustedAddresses: (userId: number) => `vx_trusted_addresses_${userId}`,
  /** Hosts whose live rooms the user has entered through a link. */
  liveHosts: (userId: number) => `vx_live_hosts_${userId}`,
  /** The coin that was sent last, with its network. */
  lastSent: (userId: number) => `vx_last_sent_${userId}`,
  /** Which sites were given rights to tokens. */
  approvalSites: (userId: number) => `vx_approval_sites_${userId}`,
  recoveryCodeSet: (userId: number) => `vx_rec_set_${userId}`,
  /** The address of the own picture. */
  myPicture: (userId: number) => `vx_my_picture_${userId}`,
  /** Whether the user was asked for a name. */
  nameAsked: (userId: number) => `zl_name_asked_${userId}`,
  /** A guest's are kept under 0. */
  postDrafts: (userId: number) => `vx_post_drafts_${userId}`,
  /** The names of posts and comments that may have arrived without an answer. */
  socialSending: (userId: number) => `vx_social_sending_${userId}`,
  /** Typed in chats and under posts, and not sent. */
  drafts: (userId: number) => `vx_drafts_${userId}`,
  /** Sent in chats, and not received. */
  chatUnsent: (userId: number) => `vx_chat_unsent_${userId}`,
  /** The red packet and the campaign that were begun last, by kind. */
  potBegun: (userId: number) => `begun_payment_${userId}_`,
  /** Of earlier versions: the payment whose outcome the app did not live to see, and those for red packets. */
  paymentBegun: (userId: number) => `vx_payment_begun_${userId}`,
  packetPayments: (userId: number) => `rp_fund_tx_${userId}_`,
}

/** Kept for all users of the phone together, and so little that it goes with any account. */
export const sharedKeys = {
  /** What DApps had sent together. */
  dappCalls: 'vx_dapp_calls_v1',
  /** Withdrawals of red-packet money that the service has not heard of, by withdrawal. */
  withdrawals: 'rp_claim_tx_',
}

/** Lists for all users of the phone, each of whose entries names its `userId`. */
export const sharedLists = {
  /** Of earlier versions: who had signed in on this phone, with the e-mail address. */
  accountsHere: 'vx_accounts_here',
  /** Paid for network fees, and not credited yet. */
  pendingCredits: 'gaspack.pendingCredits.v1',
}

/** Under what the app remembers things, so that it can start without the service. */
export const cacheKey = { ...phoneKeys, ...userKeys, ...sharedKeys, ...sharedLists }
