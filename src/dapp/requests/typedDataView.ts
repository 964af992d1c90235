import { recognizableAddress } from '../../format/shortAddress'
import { knownSpenderName } from '../../wallet/config/clientConfig'
import { fmtDate, formatUnits, tinyAware } from './figures'
import type { Row, SignRequest } from './signRequest'
import { ercMeta, type TokenMeta } from './tokenFacts'
import { type Grant, parseTypedData } from './typedData'
import type { NamedValue } from './typedDataForm'

type Translate = (text: string) => string
type Source = {
  chain: string
  chainName: string
  chainId: number
  host: string
  /** The address that signs. */
  own: string
}

type View = Pick<SignRequest, 'title' | 'headline' | 'rows'> & {
  isPermit: boolean
  /** Chinese source texts. */
  warnings: string[]
}

/** Lays out what a typed-data signature allows and to whom. */
export async function typedDataView(
  typedData: string,
  source: Source,
  t: Translate,
): Promise<View> {
  const analysis = parseTypedData(typedData, source.chainId, undefined, source.own)
  const { kind, primaryType, spender, expiresAt, sigDeadline, domainName } = analysis
  const isPermit = kind !== 'other'
  const warnings = [...analysis.warnings]
  const rows: Row[] = []
  const add = (label: string, value: string, warn = false) => {
    if (value) rows.push({ k: t(label), v: value, warn })
  }
  const named = (name: string | null, address: string) => (name ? `${name} · ${address}` : address)

  add('网络', source.chainName)
  add('请求网站', source.host || '-')
  add('签名应用', domainName)
  add('验证合约', named(knownSpenderName(analysis.verifyingContract), analysis.verifyingContract))

  const tokens = await Promise.all(analysis.grants.map((grant) => tokenOf(source.chain, grant)))
  if (tokens.some(({ token, symbol }) => token && !symbol)) {
    warnings.push('无法识别这个代币,请核对合约地址')
  }
  for (const grant of tokens) {
    const symbol = grant.symbol || t('未知代币')
    add('授权代币', `${symbol} · ${grant.token || '-'}`, !grant.symbol)
    rows.push({
      k: t('授权额度'),
      v: grant.unlimited
        ? t('无限(对方可随时转走该代币的全部余额)')
        : `${amountText(grant)} ${symbol}`,
      warn: grant.unlimited,
      isSentence: true,
    })
  }

  if (isPermit) {
    const spenderName = knownSpenderName(spender)
    add('授权给', named(spenderName ?? t('陌生地址'), spender), !spenderName)
    add('授权有效至', fmtDate(expiresAt), warnings.includes('授权期限过长'))
    if (sigDeadline !== expiresAt) add('签名截止', fmtDate(sigDeadline))
  }
  if (kind === 'permit2') add('类型', 'Permit2')
  if (kind === 'other') add('类型', primaryType)
  add('签名内容', content(analysis.message ?? typedData))

  const [first] = tokens
  return {
    title: t(isPermit ? '授权签名' : '签名请求'),
    headline: first && headline(first, t),
    rows,
    isPermit,
    warnings,
  }
}

/** The oldest form, which says neither for whom nor for which network it is. */
export const listView = (list: NamedValue[], host: string, t: Translate): View => ({
  title: t('签名请求'),
  rows: [
    { k: t('请求网站'), v: host || '-' },
    {
      k: t('签名内容'),
      v: list
        .map(({ name, value }) => `${JSON.stringify(name)}: ${JSON.stringify(value)}`)
        .join('\n'),
    },
  ],
  isPermit: false,
  warnings: ['旧格式签名,不限定网站和网络,在别处也可能有效'],
})

type TokenGrant = Grant & TokenMeta

const tokenOf = async (chain: string, grant: Grant): Promise<TokenGrant> => ({
  ...grant,
  ...(grant.token ? await ercMeta(chain, grant.token) : { symbol: '', decimals: 18 }),
})

const amountText = ({ amount, decimals, tokenId }: TokenGrant) => {
  if (tokenId !== undefined) return `#${tokenId}`
  return amount === null ? '-' : tinyAware(amount, formatUnits(amount, decimals))
}

function headline(grant: TokenGrant, t: Translate): string {
  const { unlimited, symbol, token } = grant
  const amount = unlimited ? t('无限') : amountText(grant)
  return `${amount} ${symbol || `${t('未知代币')} ${recognizableAddress(token)}`}`.trim()
}

/** All of it: what a page would hide stands at the end. */
const content = (message: unknown) =>
  typeof message === 'string' ? message : JSON.stringify(message, null, 1)
