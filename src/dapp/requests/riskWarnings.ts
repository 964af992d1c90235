import { GIVES_WALLET } from '../../../workers/chains/simulationResult'
import { cc } from '../../wallet/config/clientConfig'
import type { RiskFlag } from '../../wallet/config/defaults'

/** For tokens sent to a router, which belong to whoever claims them first. */
export const PAYS_CONTRACT = '直接付给这个合约的资产,谁都可以取走'

export const IS_ORDER = '这是挂单:签名后,别人可以按其中的价格拿走你的资产'

/** The text of each kind of risk. */
export const RISK = {
  unlimited: '无限额度授权',
  coversSupply: '授权额度不低于代币总量,相当于无上限',
  unknownSpender: '陌生授权对象',
  nftAll: '对方可以转走你在这个合集里的全部 NFT',
  longExpiry: '授权期限过长',
  chainMismatch: '签名网络与当前网络不一致',
  noVerifyingContract: '签名缺少验证合约',
  multiToken: '一次授权多个代币',
} satisfies Record<RiskFlag, string>

/** The kind of risk by its text. */
export const WARNING_CODE = Object.fromEntries(
  Object.entries(RISK).map(([code, text]) => [text, code]),
) as Readonly<Record<string, RiskFlag>>

/** Whether the user has to tick that the risks were read. Texts without a kind always need it. */
export const warningsNeedAck = (warnings: readonly string[]): boolean =>
  warnings.some((text) => {
    const code = WARNING_CODE[text]
    return !code || cc().approvalRules.ackRequired.includes(code)
  })

/** Sorts the warnings, because small screens show only a few, and a site could add harmless ones. */
export const mostSevereFirst = (warnings: readonly string[]): string[] => {
  const rankOf = (text: string) => (text === GIVES_WALLET ? 2 : Number(warningsNeedAck([text])))
  return [...new Set(warnings)].sort((one, other) => rankOf(other) - rankOf(one))
}
