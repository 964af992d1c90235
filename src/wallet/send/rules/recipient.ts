import { Addr, type AddressRisk } from '../../../api/wallet'
import { getChain, isEvmChain } from '../../../chains/catalogue'
import type { ChainFamily } from '../../../chains/chainTable'
import type { isAddress } from '../../../chains/isAddress'
import { normalAddress } from '../../../chains/tokenKeys'
import { shortAddress } from '../../../format/shortAddress'
import type { Translate } from '../../../i18n/i18n'

/** Chinese source texts, at most one of them: `block` prevents the payment, `warn` needs a tick. */
export type RecipientRisk = {
  block?: string
  warn?: string
  /** The service didn't answer, so the recipient can't be called safe. */
  unchecked?: true
}

type AddressForm = { start: RegExp; length: number; hint: string }

const FORMS: { readonly [family in ChainFamily]?: AddressForm } = {
  EVM: { start: /^0x/, length: 42, hint: 'EVM 地址以 0x 开头,共 42 位。' },
  TRX: { start: /^T/, length: 34, hint: 'Tron 地址以 T 开头,共 34 位。' },
  SOL: { start: /^/, length: 44, hint: 'Solana 地址由 32 到 44 位字母和数字组成。' },
  SUI: { start: /^0x/, length: 66, hint: 'Sui 地址以 0x 开头,共 66 位。' },
  BTC: { start: /^(bc1|1|3)/, length: 34, hint: '比特币地址以 bc1、1 或 3 开头。' },
  XRP: { start: /^r/, length: 34, hint: 'XRP 地址以 r 开头。' },
}

/** Returns an error for a malformed or mistyped address, or null. */
export function addrError(
  chain: string,
  text: string,
  t: Translate,
  isValid: typeof isAddress,
): string | null {
  const address = text.trim()
  if (!address) return t('请填写收款地址')
  const family = getChain(chain)?.family
  if (!family || isValid(family, address)) return null
  const form = FORMS[family]
  if (form?.start.test(address) && address.length === lengthOf(form, address)) {
    return t('收款地址有误,请核对每个字符')
  }
  const problem = t('地址格式不对,请检查是否完整复制。')
  return form ? `${problem}${problem.endsWith('。') ? '' : ' '}${t(form.hint)}` : problem
}

const lengthOf = (form: AddressForm | undefined, address: string) =>
  /^bc1p/i.test(address) ? 62 : /^bc1/i.test(address) ? 42 : (form?.length ?? 42)

/** Whether the text is long enough to check it while the user is typing. */
export function isFullLength(chain: string, text: string): boolean {
  const address = text.trim()
  const family = getChain(chain)?.family
  return address.length >= lengthOf(family && FORMS[family], address)
}

/** EVM addresses ignore case, all others are case-sensitive. */
export function sameAddr(chain: string, left?: string | null, right?: string | null): boolean {
  if (!left || !right) return false
  const [a, b] = [left.trim(), right.trim()]
  return isEvmChain(chain) ? a.toLowerCase() === b.toLowerCase() : a === b
}

const TOKEN_CONTRACT = '该地址是代币合约地址,不是收款地址,转入将永久无法找回。'
const BURN_ADDRESS = '该地址是烧币/黑洞地址,转入将被永久销毁。'

export const BURN_ADDRS: readonly string[] = [
  '0x0000000000000000000000000000000000000000',
  '0x000000000000000000000000000000000000dead',
  'T9yD14Nj9j7xAB4dbGeiX9h8unkKHxuWwb',
  '11111111111111111111111111111111',
  '1nc1nerator11111111111111111111111111111111',
  `0x${'0'.repeat(64)}`,
]

const LOOK_ALIKE =
  '这个地址的开头和结尾与你付过的一个地址相同,中间却不同。骗子常这样冒充,请逐字核对。'

/**
 * Address poisoning: scammers copy the first and last characters of an address, because people
 * compare those.
 */
function looksLikeOneOf(trusted: readonly string[], recipient: string): boolean {
  const address = normalAddress(recipient)
  const shortForm = shortAddress(address)
  return !trusted.includes(address) && trusted.some((other) => shortAddress(other) === shortForm)
}

/** Checks a recipient without the service. */
export function addrRisk(
  chain: string,
  to: string,
  ownAddress: string | null | undefined,
  tokenContracts: readonly (string | null | undefined)[],
  trusted: readonly string[] = [],
): RecipientRisk {
  const recipient = to.trim()
  if (!recipient) return {}
  if (tokenContracts.some((contract) => sameAddr(chain, contract, recipient))) {
    return { block: TOKEN_CONTRACT }
  }
  if (BURN_ADDRS.includes(normalAddress(recipient))) {
    return { block: BURN_ADDRESS }
  }
  if (sameAddr(chain, ownAddress, recipient)) {
    return { warn: '收款地址就是你当前钱包自己的地址,确认要转给自己吗?' }
  }
  if (looksLikeOneOf(trusted, recipient)) return { warn: LOOK_ALIKE }
  return {}
}

/** Texts for the service's reason codes. */
export const SRV_REASON_ZH: Readonly<Record<string, string>> = {
  token_contract: TOKEN_CONTRACT,
  known_token: TOKEN_CONTRACT,
  burn_address: BURN_ADDRESS,
  contract_generic: '该地址是一个合约地址,不是普通钱包地址,请确认对方要求向合约转账。',
}

export function serviceRisk({ ok, level, reasons }: AddressRisk): RecipientRisk {
  const reason = reasons?.[0]
  if (!ok || !reason || (level !== 'block' && level !== 'warn')) return {}
  const { code = '', message } = reason
  // An empty text would hide the risk.
  return { [level]: Object.hasOwn(SRV_REASON_ZH, code) ? SRV_REASON_ZH[code] : message || code }
}

/** Asks the service about a recipient. Its failure doesn't prevent the payment. */
export async function precheckRecipient(
  chain: string,
  to: string,
  tokenContract?: string,
): Promise<RecipientRisk> {
  try {
    const verdict = await Addr.precheck(chain, to.trim(), tokenContract || undefined)
    return verdict.ok ? serviceRisk(verdict) : { unchecked: true }
  } catch {
    return { unchecked: true }
  }
}

const MEMO_FAMILIES: readonly ChainFamily[] = ['XRP', 'TON', 'XLM', 'COSMOS', 'INJ']

/** Returns a warning for chains on which exchanges need a memo. The wallet can't send one. */
export function memoWarning(chain: string): string | null {
  const family = getChain(chain)?.family
  if (!family || !MEMO_FAMILIES.includes(family)) return null
  return '本应用暂不支持填写 Tag / Memo。若收款方是交易所或托管平台的充值地址(需要 Tag / Memo),请勿从这里转账,否则资金可能无法到账。'
}
