/*
 * Checks which notices a set of wallets yields, how their signature changes, and what the user
 * reads after a backup.
 */
import { expect, test } from 'vitest'
import type { BackupResult, WalletRecord } from '../session'
import { backupMessage } from './backupMessage'
import { computeNotices, signatureOf } from './computeNotices'

const bare = { backedUp: false }
/**
 * Fields that aren't given stay undefined, which computeNotices treats as keys on this phone and
 * no missing backup.
 */
const wallet = (id: number, fields: Partial<WalletRecord> = {}) =>
  ({ id, scheme: 'dkls23_2of3', ...fields }) as WalletRecord
const seed = (id: number, seedBackupPending: boolean) =>
  wallet(id, { scheme: 'privatekey', seedBackupPending })

test.each<[string, WalletRecord[], string[], string]>([
  ['nothing to do', [wallet(1, { backedUp: true }), seed(2, false)], [], ''],
  // The keys are on another device, which has to back them up.
  ['a view-only wallet', [wallet(1, { ...bare, hasLocalShare: false })], ['readonly 1'], ''],
  [
    'a view-only wallet among others',
    [wallet(1, { ...bare, hasLocalShare: false }), wallet(2, bare), wallet(3, bare), seed(4, true)],
    ['readonly 1', 'recovery 2,3', 'seed-4 4'],
    'recovery:2,3|seed:4',
  ],
  [
    'the same after one more backup',
    [wallet(2, bare), wallet(3, { backedUp: true }), seed(4, true)],
    ['recovery 2', 'seed-4 4'],
    'recovery:2|seed:4',
  ],
])('%s', (_case, wallets, keys, signature) => {
  // The first wallet of each case is the active one, the only one that can yield a view-only
  // notice.
  const notices = computeNotices(wallets[0] ?? null, wallets)
  expect(notices.map(({ key, walletIds }) => `${key} ${walletIds}`)).toEqual(keys)
  // View-only notices aren't part of it. Backing up wallet 3 turns "recovery:2,3" into
  // "recovery:2", so a snooze of the earlier set no longer matches.
  expect(signatureOf(notices)).toBe(signature)
})

test.each<[BackupResult, RegExp | null]>([
  [{ recoveryCode: 'CODE', done: [1], pending: [] }, null],
  [{ done: [], pending: [] }, null],
  [{ done: [1, 2], pending: [] }, /^备份完成/],
  [{ done: [], pending: [5] }, /^还有 1 个钱包.*\n以下钱包的密钥.*\n#5$/],
  [{ done: [1, 2], pending: [5] }, /^还有 1 个钱包.*\n已备份:#1, #2\n\n以下钱包的密钥.*\n#5$/],
])('after a backup with %j the message is %s', (result, text) => {
  // The translator returns its input, so the patterns match the source texts.
  const message = backupMessage(
    result,
    (source) => source,
    (id) => `#${id}`,
  )
  // A null message would give "undefined" twice here and fail the match.
  if (text) expect(`${message?.title}\n${message?.message}`).toMatch(text)
  else expect(message).toBeNull()
})
