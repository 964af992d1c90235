import type { FastifyRequest } from 'fastify'
import { z } from 'zod'
import { keyPartsOf } from '../../workers/threshold/keyShare'
import { seal } from '../../workers/threshold/seal'
import type { Service } from '../context'
import { ServiceError, tooManyRequests } from '../errors'
import { id, list, text } from '../fields'
import { takes } from '../requests'
import type { Notices } from '../wallet/notices'
import type { keyShares } from './keyShares'
import type { orphanedWallets } from './orphanedWallets'
import { sealed } from './packets'
import { BASE, type WalletStore } from './wallets'

/** Backups for each wallet, including those for codes that were never activated. Only a script exceeds this. */
const MAX_BOXES = 100

/** New users get their first code during the sign-up, so it is no reason for a warning. */
const NEW_ACCOUNT_MS = 10 * 60_000

const box = z.object({ walletId: id, box: sealed, note: sealed, signature: sealed })
/** The public key of a recovery code and the encrypted backups of wallets. */
export const backup = { publicKey: sealed.min(1), boxes: list(box, 1000) }
type Backup = z.infer<z.ZodObject<typeof backup>>
type Asked = Pick<FastifyRequest, 'headers'>

/**
 * Stores recovery codes and backups. The service knows only a code's public key. Backups for a new code are
 * stored next to the current ones, until the rotation activates the code and deletes the replaced backups.
 */
export function recovery(
  { app, db, accounts }: Service,
  store: WalletStore,
  shares: ReturnType<typeof keyShares>,
  news: Notices,
  left: ReturnType<typeof orphanedWallets>,
) {
  db.exec(`
    create table if not exists recovery_keys (user_id integer primary key, public_key text not null);
    create table if not exists recovery_boxes (
      wallet_id integer not null references wallets on delete cascade, public_key text not null,
      box text not null, note text not null, primary key (wallet_id, public_key));
  `)

  const publicKeyOf = (userId: number) =>
    db.row<{ publicKey: string }>`select public_key as publicKey from recovery_keys
      where user_id = ${userId}`?.publicKey

  type StoredBox = { walletId: number; publicKey: string; box: string; note: string }
  const boxesOf = (userId: number) =>
    db.rows<StoredBox>`select wallet_id as walletId, public_key as publicKey, box, note
      from recovery_boxes join wallets on wallets.id = wallet_id
      where user_id = ${userId} order by recovery_boxes.rowid`

  function setKey(userId: number, publicKey: string) {
    db.run`insert or replace into recovery_keys values (${userId}, ${publicKey})`
  }

  /** Notifies the owner, because a thief with a stolen session could have created the code. */
  function announce(userId: number, request: Asked, isFirst = false) {
    const isNewAccount = db.row`select 1 from users where id = ${userId}
      and created_at > ${new Date(Date.now() - NEW_ACCOUNT_MS).toISOString()}`
    if (isFirst && isNewAccount) {
      return news.add(userId, {
        box: 'notice',
        kind: 'notice.recovery',
        title: '恢复码已设置',
        body: '恢复码加上你的邮箱就能找回钱包,请离线妥善保管。如果不是你本人设置的,请立即更换。',
      })
    }
    const notice = {
      box: 'security',
      kind: 'security.recovery',
      severity: 'warning',
      title: '账户有了新的恢复码',
      body: '新的恢复码加上你的邮箱就能找回钱包。如果不是你本人操作,请立即更换恢复码,并注销不认识的设备。',
    } as const
    news.add(userId, notice, request)
  }

  function addBoxes(userId: number, { publicKey, boxes }: Backup) {
    for (const { walletId, box, note, signature } of boxes) {
      if (
        store.get(walletId)?.userId !== userId ||
        !shares.isFromDevice(walletId, signature, 'box', walletId, publicKey, box, note)
      ) {
        throw new ServiceError(400, '钱包备份无效,请重试', 'BAD_BOX')
      }
      db.run`insert or replace into recovery_boxes
        values (${walletId}, ${publicKey}, ${box}, ${note})`
      const count = db.value<number>`select count(*) from recovery_boxes where wallet_id = ${walletId}`
      if (count > MAX_BOXES) throw tooManyRequests()
    }
  }

  /**
   * Stores backups for the active code. The first backup activates the first code. New users are notified,
   * too, because a thief could have been faster.
   */
  function backUp(userId: number, backup: Backup, request: Asked) {
    const current = publicKeyOf(userId)
    if (current && current !== backup.publicKey) {
      throw new ServiceError(409, '这个账号已经有另一个恢复码', 'OTHER_RECOVERY_KEY')
    }
    addBoxes(userId, backup)
    if (current || backup.boxes.length === 0) return
    setKey(userId, backup.publicKey)
    announce(userId, request, true)
  }

  accounts.onDelete((userId) => {
    db.run`delete from recovery_keys where user_id = ${userId}`
  })

  app.get(`${BASE}/recovery/pubkey`, (request) => ({
    pubkey: publicKeyOf(accounts.session(request).userId),
  }))

  app.get(`${BASE}/recovery/boxes`, (request) => {
    const { userId } = accounts.session(request)
    return { publicKey: publicKeyOf(userId), boxes: boxesOf(userId) }
  })

  // Returns the service's part of the private keys, encrypted for the recovery code. Together with the
  // device's part, it gives the private keys. Devices keep a copy for exports without the service.
  app.get(`${BASE}/recovery/part/:id`, takes({ params: { id } }), async (request) => {
    const wallet = store.owned(request, request.params.id)
    const inForce = publicKeyOf(wallet.userId)
    const boxes = boxesOf(wallet.userId).filter(({ walletId }) => walletId === wallet.id)
    // A wallet without a backup for the active code still belongs to the previous one.
    const { publicKey } = boxes.find((box) => box.publicKey === inForce) ?? boxes[0] ?? {}
    const share = shares.of(wallet.id)
    if (!publicKey || !share) throw new ServiceError(404, '这个钱包还没有恢复码', 'NO_RECOVERY')
    return { publicKey, part: await seal(publicKey, keyPartsOf(share)) }
  })

  const reclaim = takes({ body: { publicKey: backup.publicKey } })
  app.post(`${BASE}/recovery/reclaim`, reclaim, (request) => {
    const { userId, email } = accounts.session(request)
    const { publicKey } = request.body
    db.transaction(() => {
      if (left.giveBack(userId, email, publicKey) && !publicKeyOf(userId)) setKey(userId, publicKey)
    })()
  })

  app.post(`${BASE}/recovery/boxes`, takes({ body: backup }), (request) => {
    const { userId } = accounts.session(request)
    db.transaction(() => backUp(userId, request.body, request))()
  })

  app.post(`${BASE}/recovery/next-boxes`, takes({ body: backup }), (request) => {
    const { userId } = accounts.session(request)
    db.transaction(() => addBoxes(userId, request.body))()
  })

  app.post(
    `${BASE}/recovery/pubkey/rotate`,
    takes({ body: { tempToken: text(), pubkey: backup.publicKey } }),
    (request) => {
      const { userId } = accounts.session(request)
      const { tempToken, pubkey } = request.body
      const verifiedEmail = accounts.readTempToken(tempToken)
      if (verifiedEmail?.userId !== userId || verifiedEmail.purpose !== 'recovery_reset') {
        throw new ServiceError(400, '验证已过期,请重新获取验证码', 'BAD_TEMP_TOKEN')
      }
      db.transaction(() => {
        setKey(userId, pubkey)
        announce(userId, request)
        // The old code stays valid for wallets without a backup for the new one.
        const covered = boxesOf(userId).filter(({ publicKey }) => publicKey === pubkey)
        for (const { walletId } of covered) {
          db.run`delete from recovery_boxes where wallet_id = ${walletId}
            and public_key <> ${pubkey}`
        }
      })()
    },
  )

  return {
    backUp,
    /** Returns the wallets that the active code can restore. */
    coveredOf: (userId: number) =>
      new Set(
        db.values<number>`select wallet_id from recovery_keys join wallets using (user_id)
          join recovery_boxes on wallet_id = wallets.id
          and recovery_boxes.public_key = recovery_keys.public_key where user_id = ${userId}`,
      ),
  }
}
