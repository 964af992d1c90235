/**
 * A partner that alters its messages tests secret bits of this side's ECDSA share: either this side
 * aborts, or the guess was right. Some hundred tries give the whole private key away, so each side
 * counts the aborts for as long as it keeps the share, and soon signs no more. The few that are
 * allowed tell about one bit of 256.
 */
export const MAX_CHEATS = 3

export const SIGNING_STOPPED =
  '签名时多次收到错误数据,为保护资产,这个钱包的 EVM、波场和 bc1q 地址已停止签名。请用恢复码导出私钥,作为私钥钱包导入,再把资产转到新钱包。'

class CheatError extends Error {
  override name = 'CheatError'
}

/** Names a class that is lost when an error comes from another thread. */
export const isCheat = (error: unknown) => error instanceof Error && error.name === 'CheatError'

/** Runs a step of a signature that tells a cheating partner from any other failure. */
export function detectCheat<Result>(step: () => Result): Result {
  try {
    return step()
  } catch (error) {
    // The library names the party to ban, and the first one is 0.
    if (typeof Object(error).banParty !== 'number') throw error
    throw new CheatError('服务的答复有误,没有签名')
  }
}
