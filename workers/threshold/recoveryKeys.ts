import { keystore } from '../host'
import { callService } from '../service'
import { authenticateOwner } from '../signing/authenticateOwner'
import { type RecoveryBox, type RecoveryKey, readNote } from './deviceKey'
import { readDeviceKey } from './deviceKeys'
import { backupProof, recoveryKeyPair } from './recoveryCode'

/** A code that was created on this device. `code` is deleted after the user has seen it. */
type CreatedCode = RecoveryKey & { code?: string }

type KnownCodes = {
  made: CreatedCode[]
  /** Creation time of the newest code that was active. Older codes are never trusted again. */
  since: number
}

const itemOf = (userId: number) => `recovery:${userId}:`

async function readKnownCodes(userId: number): Promise<KnownCodes> {
  const item = await keystore.get(itemOf(userId))
  return item ? (JSON.parse(item) as KnownCodes) : { made: [], since: 0 }
}

let lastChange: Promise<unknown> = Promise.resolve()

/** Runs one change at a time, because parallel ones could lose a code. */
function change(userId: number, edit: (memory: KnownCodes) => KnownCodes): Promise<void> {
  const done = lastChange.then(async () => {
    const changed = edit(await readKnownCodes(userId))
    await keystore.set(itemOf(userId), JSON.stringify(changed))
  })
  lastChange = done.catch(() => {})
  return done
}

/** Loads the backups and the active recovery key. Don't trust them without `trustedAmong`. */
export const fetchBackups = (token?: string) => callService<Backups>('/recovery/boxes', { token })

type Backups = {
  publicKey?: string
  boxes: (Pick<RecoveryBox, 'walletId' | 'box' | 'note'> & { publicKey: string })[]
}

/**
 * Decides whether this device trusts the account's recovery key and creates backups for it. The service or a
 * thief with a stolen session could name their own key. Therefore a key is trusted only if it was created on
 * this device, or if another device with the same wallet key has used it. Returns undefined if the account
 * has none.
 */
export async function trustedAmong(
  userId: number,
  { publicKey, boxes }: Backups,
): Promise<RecoveryKey | undefined> {
  if (!publicKey) return undefined
  const memory = await readKnownCodes(userId)
  const isActive = (key: RecoveryKey) => key.publicKey === publicKey && key.since >= memory.since
  let trusted: RecoveryKey | undefined = memory.made.find(isActive)
  for (const { walletId, note } of boxes) {
    if (trusted) break
    const key = await readDeviceKey(userId, walletId)
    const noted = key && (await readNote(key, note).catch(() => null))
    if (noted && isActive(noted)) trusted = noted
  }
  if (!trusted) {
    throw new Error('这台手机不认识账号现在的恢复码。请先用恢复码找回钱包,或更换恢复码。')
  }
  const { since } = trusted
  if (since > memory.since) await rememberCodeTimes(userId, since)
  return { publicKey, since, proof: trusted.proof }
}

export const trustedRecoveryKey = async (userId: number, token?: string) =>
  trustedAmong(userId, await fetchBackups(token))

/** Records the creation times from the other device or backup, so that a replaced code isn't trusted again. */
export const rememberCodeTimes = (userId: number, ...times: (number | undefined)[]) =>
  change(userId, (memory) => ({
    ...memory,
    since: Math.max(memory.since, ...times.map((since = 0) => since)),
  }))

/** Returns the creation time of the newest code that this device knows. */
export const latestCodeTimes = async (userId: number) => (await readKnownCodes(userId)).since

/** Codes that were created or shown since the app has started. They need no further authentication. */
const verifiedCodes = new Set<string>()
let authentication: Promise<void> | undefined

/** Stores a new code before it is activated, so that an interruption can't lose it. */
export async function rememberNewCode(userId: number, code: string): Promise<RecoveryKey> {
  const { publicKey } = recoveryKeyPair(code)
  verifiedCodes.add(publicKey)
  let key: RecoveryKey = { publicKey, proof: backupProof(code), since: 0 }
  await change(userId, (memory) => {
    // The time has to be later than that of all previous codes, even if a clock was wrong. Otherwise other
    // devices wouldn't trust the code.
    const times = [memory.since, ...memory.made.map(({ since }) => since)]
    key.since = Math.max(Date.now(), ...times.map((time) => time + 1))
    const known = memory.made.find((key) => key.publicKey === publicKey)
    if (known) {
      key = known
      return memory
    }
    // Phones reject large items. Older codes were never activated.
    return { ...memory, made: [...memory.made.slice(-3), { ...key, code }] }
  })
  return key
}

/** Returns the active code if it was created on this device and the user hasn't seen it yet. */
export async function unseenRecoveryCode({ userId }: { userId: number }) {
  const { made } = await readKnownCodes(userId)
  if (!made.some(({ code }) => code)) return {}
  const { publicKey } = await fetchBackups()
  const code = publicKey && (await unseenCode(userId, publicKey))
  if (!code) return {}
  // A thief with the unlocked phone can read the user's e-mails. With this code, they could restore all
  // wallets.
  if (!verifiedCodes.has(publicKey)) {
    authentication ??= authenticateOwner('你的恢复码还没有抄下,验证后显示')
      .catch((failure) => {
        // a phone without a screen lock can't authenticate anybody
        if (failure.code !== 'NO_SCREEN_LOCK') throw failure
      })
      .finally(() => {
        authentication = undefined
      })
    await authentication
    verifiedCodes.add(publicKey)
  }
  return { code }
}

/** Returns the code for a public key, until the user has seen it. */
export const unseenCode = async (userId: number, publicKey: string) =>
  (await readKnownCodes(userId)).made.find((key) => key.publicKey === publicKey)?.code

export const recoveryCodeSeen = ({ userId }: { userId: number }) =>
  change(userId, ({ made, since }) => ({ since, made: made.map(({ code, ...key }) => key) }))
