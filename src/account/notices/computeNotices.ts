import type { WalletRecord } from '../session'

export type WalletNotice = {
  key: string
  kind: 'readonly' | 'recovery' | 'seed'
  walletIds: number[]
  /** "import": the keys of a private-key wallet can't be transferred or restored, only imported. */
  method?: 'import'
  /** Whether the user can snooze the notice for some days. */
  snoozable: boolean
}

type Wallet = Pick<
  WalletRecord,
  'id' | 'scheme' | 'backedUp' | 'hasLocalShare' | 'seedBackupPending'
>

/** Returns the open tasks for the user's wallets, most urgent first. */
export function computeNotices(active: Wallet | null, wallets: Wallet[]): WalletNotice[] {
  const notices: WalletNotice[] = []
  if (active?.hasLocalShare === false) {
    const method = active.scheme === 'privatekey' ? 'import' : undefined
    const walletIds = [active.id]
    notices.push({ key: 'readonly', kind: 'readonly', walletIds, method, snoozable: false })
  }

  // If the keys are on another device, only that device can back them up.
  const withoutBackup = wallets.filter(
    (wallet) => wallet.backedUp === false && wallet.hasLocalShare !== false,
  )
  if (withoutBackup.length) {
    const walletIds = withoutBackup.map(({ id }) => id)
    notices.push({ key: 'recovery', kind: 'recovery', walletIds, snoozable: true })
  }

  for (const { id, scheme, seedBackupPending } of wallets) {
    if (scheme !== 'privatekey' || !seedBackupPending) continue
    notices.push({ key: `seed-${id}`, kind: 'seed', walletIds: [id], snoozable: true })
  }
  return notices
}

/** Identifies a set of reminders. Empty if there are none. */
export function signatureOf(notices: WalletNotice[]): string {
  return notices
    .filter(({ snoozable }) => snoozable)
    .map(({ kind, walletIds }) => `${kind}:${walletIds.join(',')}`)
    .sort()
    .join('|')
}
