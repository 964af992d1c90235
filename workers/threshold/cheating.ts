/**
 * A malicious partner can test secret bits of this side's ECDSA share by altering its messages: this side
 * aborts only if the guess was wrong. A few hundred attempts reveal the private key. Both sides therefore
 * count the aborts and refuse to sign after three, which reveal about one of 256 bits.
 */
export const MAX_CHEATS = 3

export const SIGNING_STOPPED =
  '签名时多次收到错误数据,为保护资产,这个钱包的 EVM、波场和 bc1q 地址已停止签名。请用恢复码导出私钥,作为私钥钱包导入,再把资产转到新钱包。'

class CheatError extends Error {
  override name = 'CheatError'
}

/** Has a name, because errors lose their class when they come from another thread. */
export const isCheat = (error: unknown) => error instanceof Error && error.name === 'CheatError'

/** Runs a step of a signature and marks errors that are caused by a malicious partner. */
export function detectCheat<Result>(step: () => Result): Result {
  try {
    return step()
  } catch (error) {
    // The library's error message contains the index of the malicious party, which can be 0.
    if (typeof Object(error).banParty !== 'number') throw error
    throw new CheatError('服务的答复有误,没有签名')
  }
}
