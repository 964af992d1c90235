import { privateKeyItems, thresholdItems } from './deviceItems'
import type { KeyItems } from './keyItems'

/** Callers have to pass this to confirm that the account itself was deleted. */
export const DELETE_CONFIRMATION = 'ACCOUNT_DELETED'

export const wipeLocalKeysV2 = (confirmation: string, userId: number) =>
  wipe(thresholdItems, confirmation, userId, {
    notConfirmed: '[security] wipeLocalKeys 缺少删除账号确认标志,已拒绝执行(防误删本机分片)', // not shown
    noUser: '[security] wipeLocalKeys 未指定 userId,拒绝整库删除(防误删其它账号分片)', // not shown
  })

export const wipeLocalKeysPk = (confirmation: string, userId: number) =>
  wipe(privateKeyItems, confirmation, userId, {
    notConfirmed: '[security] wipeLocalKeysPk 缺少删除账号确认标志,已拒绝执行(防误删本机私钥)', // not shown
    noUser: '[security] wipeLocalKeysPk 未指定 userId,拒绝整库删除(防误删其它账号私钥)', // not shown
  })

type Warnings = { notConfirmed: string; noUser: string }

/** Returns false if some keys may be left. The next call continues. */
async function wipe(
  items: KeyItems,
  confirmation: string,
  userId: number,
  warnings: Warnings,
): Promise<boolean> {
  if (confirmation !== DELETE_CONFIRMATION) console.warn(warnings.notConfirmed)
  else if (!Number.isFinite(userId)) console.warn(warnings.noUser)
  else return items.wipe(userId).catch(() => false)
  return true
}
