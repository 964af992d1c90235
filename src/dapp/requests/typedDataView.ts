/*
 * Turns typed data into the contents of a confirmation sheet: title, headline, rows and warnings.
 * typedDataView takes the analysis of parseTypedData, looks up the facts of each approved token,
 * and appends rows in display order. The position in that list later decides which rows are
 * visible and which are collapsed into the details. Warnings from the analysis, the token lookups
 * and the message text gather in one array. If marketOrder recognizes the message, they move into
 * a simulation result together with the changes. listView builds a simpler sheet for the oldest
 * format without any analysis.
 */
import { GIVES_TOKENS } from '../../../workers/chains/simulationResult'
import { recognizableAddress } from '../../format/shortAddress'
import type { Translate } from '../../i18n/i18n'
import { spenderName } from '../../wallet/config/knownSpenders'
import { findNetwork } from '../../wallet/pickers/customNetworks'
import { chainIdOf, keyOfChainId } from '../browser/chainIds'
import { amountFigure, fmtDate } from './figures'
import { endsSoon, marketOrder } from './marketOrder'
import { accountsIn } from './messageRisks'
import { textRisks } from './messages'
import { RISK } from './riskWarnings'
import type { Row, SignRequest, SiteRequest } from './signRequest'
import { coversMost, type TokenFacts, tokenFacts } from './tokenFacts'
import { type Grant, isVote, parseTypedData } from './typedData'
import type { NamedValue } from './typedDataForm'

/** Stands for an unreadable amount. */
const UNLIMITED = 2n ** 256n

type View = Pick<SignRequest, 'title' | 'headline' | 'rows' | 'details' | 'transaction'> & {
  isPermit: boolean
  /** Chinese source texts. */
  warnings: string[]
}

/** Builds the sheet of typed data. */
export async function typedDataView(typedData: string, request: SiteRequest): Promise<View> {
  const { t, host, address: ownAddress } = request
  const shownId = chainIdOf(request.chain)
  const analysis = parseTypedData(typedData, shownId, undefined, ownAddress)
  const { kind, primaryType, spender, expiresAt, sigDeadline, domainName, grants } = analysis
  const isPermit = kind !== 'other'
  // A copy, so that warnings added here don't change the analysis, which is read again below.
  const warnings = [...analysis.warnings]
  const rows: Row[] = []
  // Skips empty values, so callers can pass absent fields without checking them. Only the label is
  // translated here.
  const add = (label: string, value: string, options: Partial<Row> = {}) => {
    if (value) rows.push({ k: t(label), v: value, ...options })
  }
  // The options come last, so a caller can replace the spender's name with another tag, such as a
  // token symbol.
  const address = (label: string, value: string, options: Partial<Row> = {}) =>
    add(label, value, { form: 'address', tag: spenderName(value) ?? undefined, ...options })

  // A site can request a signature for another network than the selected one.
  const { chainId } = analysis
  // Data without a chain ID don't count as another network.
  const isOtherNetwork = chainId !== null && chainId !== shownId
  // Empty for a network without a key, which also rules out a market order below.
  const chain = isOtherNetwork ? (keyOfChainId(chainId) ?? '') : request.chain
  // Keeps the order of the grants, so the first token is also the one in the headline.
  const tokens = await Promise.all(grants.map((grant) => tokenOf(chain, grant)))
  // A grant without any token address doesn't count here. Several unknown tokens add the warning
  // only once.
  if (tokens.some(({ token, symbol }) => token && !symbol)) {
    warnings.push('无法识别这个代币,请核对合约地址')
  }
  for (const grant of tokens) {
    const symbol = symbolOf(grant, t)
    // The dash keeps the row, because an empty value would be skipped.
    address('授权代币', grant.token || '-', { tag: symbol, warn: !grant.isVerified })
    const value = grant.unlimited
      ? t('无限(对方可随时转走该代币的全部余额)')
      : `${amountText(grant)} ${symbol}`
    add('授权额度', value, { form: 'sentence', warn: grant.unlimited })
  }
  if (isPermit) {
    const isStranger = !spenderName(spender)
    address('授权给', spender, isStranger ? { tag: t('陌生地址'), warn: true } : {})
    // Ignore revocations, and don't warn twice about unlimited approvals.
    const hasWarning = analysis.warnings.includes(RISK.unlimited)
    const isNft = grants.some(({ tokenId }) => tokenId !== undefined)
    // An unreadable amount is null, not zero, so it stays in the list and is measured as
    // UNLIMITED.
    const approved = grants.filter(({ amount }) => amount !== 0n)
    // Transfers that name a recipient in "to" have no spender field. Object() keeps the check from
    // throwing if the message isn't an object.
    const isPayment = !('spender' in Object(analysis.message))
    // Without a chain ID, the signature is valid on all networks.
    const approvalChain = chainId === null ? '' : chain
    const areLarge = approved.map(({ token, amount }) =>
      coversMost(
        approvalChain,
        { token, units: String(amount ?? UNLIMITED), spender },
        ownAddress,
        isPayment,
      ),
    )
    // An NFT counts as large even for a known spender, while amounts matter only for strangers.
    const isLarge = isNft || (isStranger && (await Promise.all(areLarge)).includes(true))
    if (isLarge && !hasWarning && approved.length > 0) warnings.push(GIVES_TOKENS)
    add('授权有效至', fmtDate(expiresAt), { warn: warnings.includes(RISK.longExpiry) })
    // One-time transfers use their deadline for both dates, so they get a single row.
    if (sigDeadline !== expiresAt) add('签名截止', fmtDate(sigDeadline))
  }
  // If this finds changes, they replace the network row, the listed accounts and the separate
  // warnings.
  const changes = chain ? marketOrder(analysis, ownAddress) : null
  for (const other of isPermit || changes ? [] : accountsIn(analysis.message, ownAddress)) {
    address('其中写明的地址', other)
  }

  // Falls back to the bare chain ID if another network isn't known.
  const network = findNetwork(chain)?.name ?? (isOtherNetwork ? String(chainId) : chain)
  if (!changes) add('网络', network, { warn: isOtherNetwork })
  // Collapse the other rows if the amounts say everything.
  const visibleRowCount = isPermit || changes ? rows.length : Infinity
  add('请求网站', host || '-')
  add('签名应用', domainName)
  address('验证合约', analysis.verifyingContract)
  if (kind === 'permit2') add('类型', 'Permit2')
  if (kind === 'other') add('类型', primaryType)
  // Shows the raw input if there is no message.
  const signed = content(analysis.message ?? typedData)
  add('签名内容', signed)
  if (!isVote(analysis.message)) warnings.push(...textRisks(signed, host, request.isLinked))

  // Undefined without grants, and then there is no headline.
  const [first] = tokens
  return {
    title: t(isPermit ? '授权签名' : '签名请求'),
    headline: first && headline(first, t),
    transaction: changes
      ? {
          chain,
          isShortOrder: endsSoon(analysis),
          simulation: Promise.resolve({ changes, recipients: [], risks: warnings }),
        }
      : undefined,
    rows: rows.slice(0, visibleRowCount),
    details: rows.slice(visibleRowCount),
    isPermit,
    warnings: changes ? [] : warnings, // otherwise they are shown below the amounts
  }
}

/** The sheet of the oldest format, which names neither a site nor a network. */
export const listView = (list: NamedValue[], { host, t }: SiteRequest): View => ({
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

type TokenGrant = Grant & TokenFacts

/**
 * Without an address nothing is looked up, and the grant counts as unverified.
 */
const tokenOf = async (chain: string, grant: Grant): Promise<TokenGrant> => ({
  ...grant,
  ...(grant.token
    ? await tokenFacts(chain, grant.token)
    : { symbol: '', decimals: 18, isVerified: false }),
})

/**
 * The ID of an NFT takes precedence over an amount, so a tokenId of 42 gives "#42".
 */
const amountText = ({ amount, decimals, tokenId }: TokenGrant) => {
  if (tokenId !== undefined) return `#${tokenId}`
  return amount === null ? '-' : amountFigure(amount, decimals)
}

/** Marks unverified tokens, because anybody can create one with a known name. */
function symbolOf({ symbol, token, isVerified }: TokenGrant, t: Translate): string {
  if (isVerified) return symbol
  // Without a symbol, a label and the shortened address stand in for it.
  return `${symbol || [t('未知代币'), recognizableAddress(token)].join(' ').trim()} · ${t('未验证')}`
}

const headline = (grant: TokenGrant, t: Translate): string =>
  `${grant.unlimited ? t('无限') : amountText(grant)} ${symbolOf(grant, t)}`

/** Returns the whole message, because a site could hide something at its end. */
const content = (message: unknown) =>
  typeof message === 'string' ? message : JSON.stringify(message, null, 1)
