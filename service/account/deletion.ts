import { DELETABLE_BELOW_USD } from '../../src/account/settings/accountFunds'
import type { MoneyPlace } from '../../src/api/account'
import type { Service, Session } from '../context'
import { ServiceError } from '../errors'

/** How long a sign-in counts as recent. */
const RECENT_SIGN_IN_MS = 10 * 60_000

/** Messages by place. Gas credit can't be withdrawn, so the app warns about it instead. */
const REFUSALS: Record<Exclude<MoneyPlace, 'gas'>, string> = {
  wallets: '你的钱包里还有资产,请先全部转出后再删除账号。',
  exchange: '你的合约账户里还有钱,请先平仓并提取,再删除账号。',
  packets: '你的红包里还有钱,请先结束进行中的红包并提取余额,再删除账号。',
  campaigns: '你的链接红包里还有钱。红包结束后,剩余的钱会自动退回钱包,转出后再删除账号。',
  payouts: '还有钱正在转到你的钱包。请等它到账并转出后,再删除账号。',
}

/** For actions that a stolen session must not allow. Requires a recent sign-in with an e-mail code. */
export function requireRecentSignIn({ openedAt }: { openedAt: string }, code = 'PROOF_NEEDED') {
  if (Date.now() - Date.parse(openedAt) > RECENT_SIGN_IN_MS) {
    throw new ServiceError(403, '请先用邮箱验证码确认是你本人', code)
  }
}

/**
 * Checks whether an account may be deleted. Its threshold wallets become unusable without the service's
 * share, so unknown balances prevent the deletion, too.
 */
export function deletionGuard(service: Service) {
  return async (session: Session & { openedAt: string }) => {
    requireRecentSignIn(session)
    const places = await service.money.of(session.userId)
    if (places.some(({ usd }) => usd === null)) {
      throw new ServiceError(503, '暂时无法确认你的资产余额,请检查网络后重试。', 'UNKNOWN_FUNDS')
    }
    for (const { place, usd } of places) {
      if (place !== 'gas' && (usd ?? 0) >= DELETABLE_BELOW_USD) {
        throw new ServiceError(409, REFUSALS[place], 'HOLDS_MONEY')
      }
    }
  }
}
