import { GIVES_WALLET } from '../../../workers/chains/foreseen'
import { cc } from '../../wallet/config/clientConfig'
import type { RiskFlag } from '../../wallet/config/defaults'

/** Of an exchange's contract: what lies there belongs to whoever comes first. */
export const PAYS_CONTRACT = '直接付给这个合约的资产,谁都可以取走'

export const IS_ORDER = '这是挂单:签名后,别人可以按其中的价格拿走你的资产'

/** Kind of risk by the warning that names it. */
export const WARNING_CODE: Readonly<Record<string, RiskFlag>> = {
  无限额度授权: 'unlimited',
  '授权额度不低于代币总量,相当于无上限': 'coversSupply',
  陌生授权对象: 'unknownSpender',
  '对方可以转走你在这个合集里的全部 NFT': 'nftAll',
  授权期限过长: 'longExpiry',
  签名网络与当前网络不一致: 'chainMismatch',
  签名缺少验证合约: 'noVerifyingContract',
  一次授权多个代币: 'multiToken',
}

/** Whether the user has to tick that the warnings were read. A warning without a code always asks. */
export const warningsNeedAck = (warnings: readonly string[]): boolean =>
  warnings.some((text) => {
    const code = WARNING_CODE[text]
    return !code || cc().approvalRules.ackRequired.includes(code)
  })

/** Small screens show a few at once, and a site could bring some more to hide the one that counts. */
export const gravestFirst = (warnings: readonly string[]): string[] => {
  const rankOf = (text: string) => (text === GIVES_WALLET ? 2 : Number(warningsNeedAck([text])))
  return [...new Set(warnings)].sort((one, other) => rankOf(other) - rankOf(one))
}
