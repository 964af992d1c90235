import type { Service, Session } from '../context'
import { ServiceError } from '../errors'
import { worthOf } from '../wallet/worth'

/** An account that holds this much has to be emptied first. */
const LIMIT_CENTS = 100
/** How long a sign-in proves that its owner is there. */
const FRESH_MS = 10 * 60_000
/** The app gives up after 15 s, and must not be told of a failure that then is none. */
const WAIT_MS = 10_000

/**
 * Whether an account may be deleted. Its wallets cannot be used any more without the service's share,
 * so neither a stolen session nor a missing balance may end them.
 */
export function deletionGuard(service: Service) {
  async function heldCents(userId: number): Promise<number | null> {
    const holdings = Promise.all(
      service.wallets.of(userId).map((wallet) => service.chains.holdings(wallet)),
    )
    const known = await Promise.race([
      holdings.catch(() => null),
      new Promise<null>((resolve) => setTimeout(resolve, WAIT_MS, null).unref()),
    ])
    return known && Math.round(known.flat().reduce((usd, one) => usd + worthOf(one), 0) * 100)
  }

  return async ({ userId, openedAt }: Session & { openedAt: string }) => {
    if (Date.now() - Date.parse(openedAt) > FRESH_MS) {
      throw new ServiceError(403, '请先用邮箱验证码确认是你本人', 'PROOF_NEEDED')
    }
    const [cents, inCampaigns] = await Promise.all([
      heldCents(userId),
      service.campaigns.heldUsd(userId).catch(() => null),
    ])
    if (cents === null || inCampaigns === null) {
      throw new ServiceError(503, '暂时无法确认你的资产余额,请检查网络后重试。', 'UNKNOWN_FUNDS')
    }
    if (cents >= LIMIT_CENTS) {
      throw new ServiceError(409, '你的钱包里还有资产,请先全部转出后再删除账号。', 'HOLDS_MONEY')
    }
    const traded = service.wallets
      .of(userId)
      .map(({ addresses: { EVM } }) => (EVM ? service.exchange.heldUsd(EVM) : 0))
    if (traded.some((usd) => usd * 100 >= LIMIT_CENTS)) {
      throw new ServiceError(409, '你的合约账户里还有钱,请先平仓并提取,再删除账号。', 'HOLDS_MONEY')
    }
    if (service.packets.heldUsd(userId) * 100 >= LIMIT_CENTS) {
      throw new ServiceError(
        409,
        '你的红包里还有钱,请先结束进行中的红包并提取余额,再删除账号。',
        'HOLDS_MONEY',
      )
    }
    if (inCampaigns * 100 >= LIMIT_CENTS) {
      throw new ServiceError(
        409,
        '你的链接红包里还有钱。红包结束后,剩余的钱会自动退回钱包,转出后再删除账号。',
        'HOLDS_MONEY',
      )
    }
  }
}
