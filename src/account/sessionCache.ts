/** Under what the app remembers the last session, so that it can start without the service. */
export const cacheKey = {
  lastUser: 'vx_last_user_v1',
  activeWallet: 'vx_active_wallet_id',
  seedPending: 'vx_seed_backup_pending',
  phraseBegun: 'vx_phrase_begun',
  /** Deleted accounts whose keys may still be on this device. */
  keysToWipe: 'vx_keys_to_wipe',
  wallets: (userId: number) => `vx_last_wallets_${userId}`,
  balances: (walletId: number) => `vx_bal_${walletId}`,
  noticeSnooze: (userId: number) => `vx_wallet_notice_snooze_${userId}`,
  /** How many addresses could not be proved here, so that nobody is asked for them again. */
  unprovable: (userId: number) => `vx_unprovable_${userId}`,
  /** When a new recovery code was waved through, without proof that it was written down. */
  codeUnproved: (userId: number) => `vx_code_unproved_${userId}`,
  trustedAddresses: (userId: number) => `vx_trusted_addresses_${userId}`,
  recoveryCodeSet: (userId: number) => `vx_rec_set_${userId}`,
  /** A guest's are kept under 0. */
  postDrafts: (userId: number) => `vx_post_drafts_${userId}`,
  /** The names of posts and comments that may have arrived without an answer. */
  socialSending: (userId: number) => `vx_social_sending_${userId}`,
  /** Typed in chats and under posts, and not sent. */
  drafts: (userId: number) => `vx_drafts_${userId}`,
  /** Sent in chats, and not received. */
  chatUnsent: (userId: number) => `vx_chat_unsent_${userId}`,
  /** What DApps had sent together. */
  dappCalls: 'vx_dapp_calls_v1',
  passkeyEmails: 'vx_local_pk_emails',
  conversations: 'vx_chat_convs',
}
