import { getChain } from '../../chains/catalogue'
import { cc, knownSpenderName, unlimitedMin } from '../../wallet/config/clientConfig'
import { CODES, failure } from '../protocol'
import { formatUnits, tinyAware } from './figures'
import { ercMeta, ercTotalSupply, isNftContract } from './tokenFacts'

/** A page's transaction in the one form that is shown, simulated and signed. */
export type EvmTransaction = {
  /** Empty when the transaction creates a contract. */
  to: string
  /** "0x" and whole bytes in lower case. */
  data: string
  value: bigint
  gas?: bigint
}

export type EvmTxView = {
  chain: string
  from: string
  tx: EvmTransaction
  isApprove: boolean
  /** Chinese source texts. */
  risks: string[]
  amountKind: 'none' | 'pay' | 'spend' | 'approve'
  amountText?: string
  tokenAddr?: string
  tokenSymbol?: string
  /** The chain's coin that a call on a token takes along, as such calls normally never do. */
  coinsAlong?: string
  counterparty: { label: string; addr: string }
  /** Name of the called function, or its selector. */
  actionName?: string
}

type Translate = (text: string) => string

export const TRANSFER = '0xa9059cbb'
/** approve, increaseAllowance, increaseApproval */
const APPROVALS = ['0x095ea7b3', '0x39509351', '0xd73dd623']
/** approve of a contract that passes on what it may spend itself: token, spender and amount. */
const APPROVAL_THERE = '0x87517c45'
const SET_APPROVAL_FOR_ALL = '0xa22cb465'
/** approveDelegation, authorizeOperator, setOperator, allow, hope, transferOwnership, and the approve of numbered tokens */
const POWERS = [
  '0xc04a8a10',
  '0x959b8c3f',
  '0x558a7297',
  '0x110496e5',
  '0xa3b22fc4',
  '0xf2fde38b',
  '0x426a8493',
]

const UNREADABLE = '交易数据无法识别'

/** Null and nothing count as absent. */
function quantity(value: unknown): bigint | undefined {
  if (value === undefined || value === null) return undefined
  try {
    const number = BigInt(value as string)
    if (number >= 0n) return number
  } catch {
    // Said below.
  }
  throw failure(CODES.invalid, UNREADABLE)
}

/** Refuses to answer for another account; a request that names none means the wallet's own. */
export function checkSigner(named: unknown, own: string) {
  if (named === undefined || named === null) return
  if (String(named).toLowerCase() !== own.toLowerCase()) {
    throw failure(CODES.unauthorized, '请求的地址不是已连接的钱包')
  }
}

/** Refuses whatever could only be signed as something else than the page asked for. */
export function readTransaction(
  request: unknown,
  own: { address: string; chainId: number },
): EvmTransaction {
  const named = Object(request) as Record<string, unknown>
  const { from, chainId, type, to, data, input, value } = named
  checkSigner(from, own.address)
  if ((quantity(chainId) ?? BigInt(own.chainId)) !== BigInt(own.chainId)) {
    throw failure(CODES.invalid, '签名网络与当前网络不一致')
  }
  // The newer ones do more than the sheet shows, such as handing the account to a contract.
  if ((quantity(type) ?? 0n) > 2n || named.authorizationList) {
    throw failure(CODES.invalid, UNREADABLE)
  }
  // The wallet finds its own price, but nonsense means that the page is mistaken.
  for (const price of ['gasPrice', 'maxFeePerGas', 'maxPriorityFeePerGas']) quantity(named[price])
  // Pages name the call data either way.
  const digits = /^(?:0x)?([0-9a-f]*)$/i.exec(String(data ?? input ?? ''))?.[1]?.toLowerCase()
  if (digits === undefined) throw failure(CODES.invalid, UNREADABLE)
  const transaction = {
    to: String(to ?? ''),
    // A signer completes half a byte like this, which makes another call of it.
    data: digits === '0' ? '0x' : `0x${digits.length % 2 ? '0' : ''}${digits}`,
    value: quantity(value) ?? 0n,
    gas: quantity(named.gas ?? named.gasLimit) || undefined,
  }
  // Without a recipient the data are the code of a new contract.
  if (!transaction.to && transaction.data === '0x') throw failure(CODES.invalid, UNREADABLE)
  return transaction
}

/** The symbol of the coin that pays for a chain's gas. */
export const nativeSymbolOf = (chain: string) => getChain(chain)?.native ?? 'ETH'

/** Says in the user's words what a transaction does, as far as its call data tells. */
export async function decodeEvmTx(
  chain: string,
  tx: EvmTransaction,
  from: string,
  t: Translate,
): Promise<{ title: string; view: EvmTxView }> {
  const { to, data, value } = tx
  const selector = data.slice(0, 10)
  const word = (index: number) => data.slice(10 + 64 * index, 74 + 64 * index)
  const number = (index: number) => BigInt(`0x${word(index).padEnd(64, '0')}`)
  const address = (index: number) => `0x${word(index).padEnd(64, '0').slice(-40)}`
  const native = nativeSymbolOf(chain)
  const coins = value > 0n ? formatUnits(value, 18) : undefined

  const base = { chain, from, tx, isApprove: false, risks: [] }
  if (!to) {
    return {
      title: t('部署合约'),
      view: {
        ...base,
        amountKind: coins ? 'pay' : 'none',
        amountText: coins,
        tokenSymbol: native,
        counterparty: { label: '', addr: '' },
        actionName: t('部署合约'),
      },
    }
  }
  const called = { label: t('交互合约'), addr: to }
  const actionName = cc().selectorNames[selector] ?? (data.length > 10 ? selector : undefined)
  const ofToken = {
    ...base,
    tokenAddr: to,
    coinsAlong: coins && `${coins} ${native}`,
    actionName,
  }

  if (selector === TRANSFER && data.length >= 138) {
    const token = await ercMeta(chain, to)
    const amount = number(1)
    return {
      title: t('确认交易'),
      view: {
        ...ofToken,
        amountKind: 'spend',
        amountText: formatUnits(amount, token.decimals),
        tokenSymbol: token.symbol || t('代币'),
        counterparty: { label: t('转账给'), addr: address(0) },
      },
    }
  }

  // Older tokens fill up call data that is too short, so that it allows just as much.
  const isThere = selector === APPROVAL_THERE
  if (isThere || APPROVALS.includes(selector)) {
    const [tokenAddr, spender] = isThere ? [address(0), address(1)] : [to, address(0)]
    const amount = number(isThere ? 2 : 1)
    const [token, supply, isNft] = await Promise.all([
      ercMeta(chain, tokenAddr),
      ercTotalSupply(chain, tokenAddr),
      isNftContract(chain, tokenAddr),
    ])
    if (isNft) {
      return {
        title: t('确认授权额度'),
        view: {
          ...ofToken,
          isApprove: true,
          risks: BigInt(spender) ? strangerRisk(spender) : [],
          amountKind: 'approve',
          amountText: `#${amount}`,
          tokenSymbol: token.symbol || 'NFT',
          counterparty: { label: t('授权给'), addr: spender },
        },
      }
    }
    const unlimited = amount >= unlimitedMin()
    return {
      title: t('确认授权额度'),
      view: {
        ...ofToken,
        tokenAddr,
        isApprove: true,
        risks: approvalRisks(amount, supply, spender),
        amountKind: 'approve',
        amountText: unlimited
          ? t('无上限')
          : tinyAware(amount, formatUnits(amount, token.decimals)),
        tokenSymbol: token.symbol || t('代币'),
        counterparty: { label: t('授权给'), addr: spender },
      },
    }
  }

  if (selector === SET_APPROVAL_FOR_ALL && number(1) > 0n) {
    const { symbol } = await ercMeta(chain, to)
    const operator = address(0)
    return {
      title: t('确认授权全部 NFT'),
      view: {
        ...ofToken,
        isApprove: true,
        risks: ['对方可以转走你在这个合集里的全部 NFT', ...strangerRisk(operator)],
        amountKind: 'approve',
        amountText: t('全部'),
        tokenSymbol: symbol || 'NFT',
        counterparty: { label: t('授权给'), addr: operator },
      },
    }
  }

  if (cc().amountFirstSelectors.includes(selector) && data.length >= 74 && !coins) {
    const amount = number(0)
    const { symbol, decimals } = await ercMeta(chain, to)
    if (symbol && amount > 0n && amount < 2n ** 200n) {
      return {
        title: t('确认交易'),
        view: {
          ...ofToken,
          amountKind: 'spend',
          amountText: formatUnits(amount, decimals),
          tokenSymbol: symbol,
          counterparty: called,
        },
      }
    }
  }

  const givesPower = POWERS.includes(selector) && !knownSpenderName(address(0))
  return {
    title: t('确认交易'),
    view: {
      ...base,
      risks: givesPower ? ['对方之后可以转走你的代币'] : [],
      amountKind: coins ? 'pay' : 'none',
      amountText: coins,
      tokenSymbol: native,
      counterparty: data === '0x' ? { label: t('收款地址'), addr: to } : called,
      actionName,
    },
  }
}

const strangerRisk = (spender: string) => (knownSpenderName(spender) ? [] : ['陌生授权对象'])

/** Taking an allowance back is never a risk. */
export function approvalRisks(amount: bigint, supply: bigint | null, spender: string): string[] {
  if (amount === 0n) return []
  if (amount >= unlimitedMin()) return ['无限额度授权', ...strangerRisk(spender)]
  const coversSupply = supply !== null && supply > 0n && amount >= supply
  return [
    ...(coversSupply ? ['授权额度不低于代币总量,相当于无上限'] : []),
    ...strangerRisk(spender),
  ]
}
