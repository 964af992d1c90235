import { keystore } from '../host'
import { callService } from '../service'
import { authenticateOwner } from '../signing/authenticateOwner'
import { type RecoveryBox, type RecoveryKey, readNote } from './deviceKey'
import { readDeviceKey } from './deviceKeys'
import { backupProof, recoveryKeyPair } from './recoveryCode'

/** A code that was made on this device; `code` stays until its user has seen it. */
type MadeHere = RecoveryKey & { code?: string }

type Memory = {
  made: MadeHere[]
  /** Age of the newest code that was found in force. What it replaced is never trusted again. */
  since: number
}

const itemOf = (userId: number) => `recovery:${userId}:`

async function recall(userId: number): Promise<Memory> {
  const item = await keystore.get(itemOf(userId))
  return item ? (JSON.parse(item) as Memory) : { made: [], since: 0 }
}

let lastChange: Promise<unknown> = Promise.resolve()

/** One change after the other: of two at once, one would be lost, and with it a code. */
function change(userId: number, edit: (memory: Memory) => Memory): Promise<void> {
  const done = lastChange.then(async () => {
    const changed = edit(await recall(userId))
    await keystore.set(itemOf(userId), JSON.stringify(changed))
  })
  lastChange = done.catch(() => {})
  return done
}

/** Each wallet's backups, and the recovery key in force. All of it is the service's word. */
export const fetchBackups = (token?: string) => callService<Backups>('/recovery/boxes', { token })

type Backups = {
  publicKey?: string
  boxes: (Pick<RecoveryBox, 'walletId' | 'box' | 'note'> & { publicKey: string })[]
}

/**
 * The one place that decides for which recovery code this device backs its keys up. The service, or
 * whoever stole a session, could name a code of their own, so a code counts that was made here or that
 * a device with one of this device's keys has backed up for. Undefined while the account has none.
 */
export async function trustedAmong(
  userId: number,
  { publicKey, boxes }: Backups,
): Promise<RecoveryKey | undefined> {
  if (!publicKey) return undefined
  const memory = await recall(userId)
  const isInForce = (one: RecoveryKey) => one.publicKey === publicKey && one.since >= memory.since
  let trusted: RecoveryKey | undefined = memory.made.find(isInForce)
  for (const { walletId, note } of boxes) {
    if (trusted) break
    const key = await readDeviceKey(userId, walletId)
    const told = key && (await readNote(key, note).catch(() => null))
    if (told && isInForce(told)) trusted = told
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

/** From where the keys came, this is known: a code that was replaced before must not come back here. */
export const rememberCodeTimes = (userId: number, ...times: (number | undefined)[]) =>
  change(userId, (memory) => ({
    ...memory,
    since: Math.max(memory.since, ...times.map((since = 0) => since)),
  }))

/** How new the codes are that this device has met. */
export const latestCodeTimes = async (userId: number) => (await recall(userId)).since

/** Codes since the app was started: whoever made them, or showed to be the owner, is still here. */
const ownersCodes = new Set<string>()
let asking: Promise<void> | undefined

/** Before a new code can come into force: no interruption leaves one that nobody knows. */
export async function rememberNewCode(userId: number, code: string): Promise<RecoveryKey> {
  const { publicKey } = recoveryKeyPair(code)
  ownersCodes.add(publicKey)
  let key: RecoveryKey = { publicKey, proof: backupProof(code), since: 0 }
  await change(userId, (memory) => {
    // Newer than all that came before, also where a clock was ahead: else no device would trust it.
    const times = [memory.since, ...memory.made.map(({ since }) => since)]
    key.since = Math.max(Date.now(), ...times.map((time) => time + 1))
    const known = memory.made.find((one) => one.publicKey === publicKey)
    if (known) {
      key = known
      return memory
    }
    // Phones refuse large items. Older codes than these came to nothing.
    return { ...memory, made: [...memory.made.slice(-3), { ...key, code }] }
  })
  return key
}

/** The code in force, when it was made here and its user was interrupted before seeing it. */
export async function unseenRecoveryCode({ userId }: { userId: number }) {
  const { made } = await recall(userId)
  if (!made.some(({ code }) => code)) return {}
  const { publicKey } = await fetchBackups()
  const code = publicKey && (await codeMadeHere(userId, publicKey))
  if (!code) return {}
  // With the phone's own e-mail, whoever finds it unlocked would else take all wallets along.
  if (!ownersCodes.has(publicKey)) {
    asking ??= authenticateOwner('你的恢复码还没有抄下,验证后显示')
      .catch((failure) => {
        if (failure.code !== 'NO_SCREEN_LOCK') throw failure // such a phone cannot tell its owner
      })
      .finally(() => {
        asking = undefined
      })
    await asking
    ownersCodes.add(publicKey)
  }
  return { code }
}

/** The code of a public key, while its user has not seen it yet. */
export const codeMadeHere = async (userId: number, publicKey: string) =>
  (await recall(userId)).made.find((one) => one.publicKey === publicKey)?.code

export const recoveryCodeSeen = ({ userId }: { userId: number }) =>
  change(userId, ({ made, since }) => ({ since, made: made.map(({ code, ...key }) => key) }))
