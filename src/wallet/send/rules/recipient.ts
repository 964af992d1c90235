import { Addr, type AddressRisk } from '../../../api/wallet'
import { getChain, isEvmChain } from '../../../chains/catalogue'
import type { ChainFamily } from '../../../chains/chainTable'

type Translate = (text: string) => string

/** At most one is there, as a Chinese source text: `block` stops, `warn` needs an acknowledgement. */
export type RecipientRisk = {
  block?: string
  warn?: string
  /** The service could not be asked: nobody may call the recipient safe. */
  unchecked?: true
}

type AddressForm = { accepts: RegExp; length: number; hint: string }

const EVM_FORM: AddressForm = {
  accepts: /^0x[0-9a-f]{40}$/i,
  length: 42,
  hint: 'EVM 地址以 0x 开头,共 42 位。',
}

const FORMS: Readonly<Record<string, AddressForm>> = {
  TRX: {
    accepts: /^T[1-9A-HJ-NP-Za-km-z]{33}$/,
    length: 34,
    hint: 'Tron 地址以 T 开头,共 34 位。',
  },
  SOL: {
    accepts: /^[1-9A-HJ-NP-Za-km-z]{32,44}$/,
    length: 44,
    hint: 'Solana 地址由 32 到 44 位字母和数字组成。',
  },
  SUI: {
    accepts: /^0x[0-9a-f]{64}$/i,
    length: 66,
    hint: 'Sui 地址以 0x 开头,共 66 位。',
  },
  BTC: {
    accepts: /^(bc1|1|3)[0-9a-zA-HJ-NP-Z]{20,87}$/,
    length: 34,
    hint: '比特币地址以 bc1、1 或 3 开头。',
  },
  XRP: {
    accepts: /^r[1-9A-HJ-NP-Za-km-z]{24,34}$/,
    length: 34,
    hint: 'XRP 地址以 r 开头。',
  },
  CFX: {
    accepts: /^cfx(test)?:.{42,}$/i,
    length: 46,
    hint: 'Conflux 地址以 cfx: 开头。',
  },
}

const formOf = (chain: string): AddressForm | undefined =>
  isEvmChain(chain) ? EVM_FORM : Object.hasOwn(FORMS, chain) ? FORMS[chain] : undefined

/** The sentence about a malformed address, or null. Chains without a known form accept anything. */
export function addrError(chain: string, text: string, t: Translate): string | null {
  const address = text.trim()
  if (!address) return t('请填写收款地址')
  const form = formOf(chain)
  if (!form || form.accepts.test(address)) return null
  const problem = t('地址格式不对,请检查是否完整复制。')
  return `${problem}${problem.endsWith('。') ? '' : ' '}${t(form.hint)}`
}

/** Whether a text is long enough to be judged while it is still being typed. */
export function isFullLength(chain: string, text: string): boolean {
  const address = text.trim()
  const length = chain === 'BTC' && /^bc1/i.test(address) ? 42 : (formOf(chain)?.length ?? 42)
  return address.length >= length
}

/** EVM addresses are the same in any letter case, all others only character for character. */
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
]

/** What this device can tell about a recipient. */
export function addrRisk(
  chain: string,
  to: string,
  ownAddress: string | null | undefined,
  tokenContracts: readonly (string | null | undefined)[],
): RecipientRisk {
  const recipient = to.trim()
  if (!recipient) return {}
  if (tokenContracts.some((contract) => sameAddr(chain, contract, recipient))) {
    return { block: TOKEN_CONTRACT }
  }
  if (isEvmChain(chain) && BURN_ADDRS.includes(recipient.toLowerCase())) {
    return { block: BURN_ADDRESS }
  }
  if (sameAddr(chain, ownAddress, recipient)) {
    return { warn: '收款地址就是你当前钱包自己的地址,确认要转给自己吗?' }
  }
  return {}
}

/** The service's reasons in the app's words. */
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
  // Without a word the verdict would not count.
  return { [level]: Object.hasOwn(SRV_REASON_ZH, code) ? SRV_REASON_ZH[code] : message || code }
}

/** What the service knows about a recipient. Out of reach it has no objection. */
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

/** The warning for chains whose exchanges need a memo, which the wallet cannot send. */
export function memoWarning(chain: string): string | null {
  const family = getChain(chain)?.family
  if (!family || !MEMO_FAMILIES.includes(family)) return null
  return '本应用暂不支持填写 Tag / Memo。若收款方是交易所或托管平台的充值地址(需要 Tag / Memo),请勿从这里转账,否则资金可能无法到账。'
}
