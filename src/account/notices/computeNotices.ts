import type { WalletRecord } from '../session'

export type WalletNotice = {
  key: string
  kind: 'readonly' | 'recovery' | 'seed'
  walletIds: number[]
  /** "import": its keys were never split, so no phone or code brings them. */
  way?: 'import'
  /** May be put off for some days. */
  snoozable: boolean
}

type Wallet = Pick<
  WalletRecord,
  'id' | 'scheme' | 'backedUp' | 'hasLocalShare' | 'seedBackupPending'
>

/** What the user should do about their wallets, most urgent first. */
export function computeNotices(active: Wallet | null, wallets: Wallet[]): WalletNotice[] {
  const notices: WalletNotice[] = []
  if (active?.hasLocalShare === false) {
    const way = active.scheme === 'privatekey' ? 'import' : undefined
    const walletIds = [active.id]
    notices.push({ key: 'readonly', kind: 'readonly', walletIds, way, snoozable: false })
  }

  // A wallet without its keys here can only be backed up on another device.
  const bare = wallets.filter(
    (wallet) => wallet.backedUp === false && wallet.hasLocalShare !== false,
  )
  if (bare.length) {
    const walletIds = bare.map(({ id }) => id)
    notices.push({ key: 'recovery', kind: 'recovery', walletIds, snoozable: true })
  }

  for (const { id, scheme, seedBackupPending } of wallets) {
    if (scheme !== 'privatekey' || !seedBackupPending) continue
    notices.push({ key: `seed-${id}`, kind: 'seed', walletIds: [id], snoozable: true })
  }
  return notices
}

/** Tells one set of reminders from another. Empty when there is nothing to remind of. */
export function signatureOf(notices: WalletNotice[]): string {
  return notices
    .filter(({ snoozable }) => snoozable)
    .map(({ kind, walletIds }) => `${kind}:${walletIds.join(',')}`)
    .sort()
    .join('|')
}
