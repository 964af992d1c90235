import { isSignIn, normHost, siweDomain } from '../../links/siteNames'
import { accountsIn, isAccount, NAMES_OTHERS, UNCLEAR } from './messageRisks'
import type { Row, SigningSiteRequest } from './signRequest'

/** Text without invisible characters except tabs and line breaks. */
const READABLE = /^[\t\n\r\x20-\x7e\u00a0-\u{10ffff}]*$/u

/** Returns null unless the bytes are valid UTF-8. */
function utf8Text(bytes: Uint8Array): string | null {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return null
  }
}

/** Decodes a hexadecimal message if it is readable text. */
export function msgPreview(message: unknown): string {
  const text = typeof message === 'string' ? message : (JSON.stringify(message) ?? '')
  const digits = /^(?:0x)?((?:[0-9a-f]{2})+)$/i.exec(text)?.[1]
  const bytes = digits?.match(/../g)?.map((pair) => Number.parseInt(pair, 16))
  const words = bytes ? utf8Text(Uint8Array.from(bytes)) : null
  return words && READABLE.test(words) ? words : text
}

/** Text that can't be a hash. Finding a hash with this pattern would take far too long. */
const PLAIN = /^((^|[ \n])[A-Z]|[a-z\d .,:\n\p{Script=Han}-])*[!?]?$/u
const HASH_BYTES = 32

/**
 * Whether a message is binary data or could be a hash. A site can search for orders or payments
 * whose hash is readable text, and present it as a message.
 */
export function isUnreadable(message: string): boolean {
  const isHex = /^0x([0-9a-f]{2})+$/i.test(message)
  const words = isHex ? msgPreview(message) : message
  const size = isHex ? message.length / 2 - 1 : new TextEncoder().encode(message).length
  const isText = READABLE.test(words) && !(isHex && words === message)
  return !isText || (size === HASH_BYTES && !PLAIN.test(words))
}

function base64Text(base64: string): string | null {
  try {
    return utf8Text(Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)))
  } catch {
    return null
  }
}

/** Decodes a Base64 message. Returns null if it isn't readable text. */
export function base64Preview(base64: string): string | null {
  const words = base64Text(base64)
  return words && READABLE.test(words) ? words : null
}

/** Domains that anybody can register subdomains of. */
const SHARED =
  /\.((co|com|org|net|gov|edu)\.[a-z]{2}|(vercel|netlify|web|firebaseapp|herokuapp|onrender)\.(app|com)|(pages|workers|fly|deno)\.dev|(github|gitlab)\.io)$/

/** Returns the registrable domain, because sites link to their own subdomains. */
export function siteOf(host: string): string {
  const name = normHost(host).replace(/\b(:\d+)?\W*$/, '') // a sentence may end with it
  return name
    .split('.')
    .slice(SHARED.test(name) ? -3 : -2)
    .join('.')
}

/**
 * Sites in a text, as links or host names. Excludes e-mail addresses and account names such as
 * "name.eth". In Chinese, no space is needed around them.
 */
const SITES =
  /(?:https?|HTTPS?):\/\/([^\s/?#"'<>\\\u3000-\uffff]+)|(?:^|[^\w@./-])((?:[\w-]+\.)+(?!(?:eth|sol|sui|bnb)\b)[a-z]{2,}|(?:[A-Z\d-]+\.)+[A-Z]{2,})(?![\w@-]|\.\w)/g

/** A number, nonce or time that makes each signature unique. */
const UNIQUE_PART = /\d{4}|\bnonce\W+\w{6}|\b(?=\w*\d)\w{8}/i

/** Whether a text has no unique part. Some exchanges derive a trading key from such a signature. */
function isReusable(text: string): boolean {
  const rest = text.replace(/chain ?id\W+\d+/gi, '')
  return !UNIQUE_PART.test(rest.replace(/[\da-z]+/gi, (word) => (isAccount(word) ? '' : word)))
}

/** Words in sign-in texts that grant permissions. */
const GRANTS_PERMISSION = /\b(on my behalf|session key)\b/i

/** Detects risky messages, to prevent blind signing. Returns the risks as Chinese source texts. */
export function textRisks(text: string, host: string, isLinked = false): string[] {
  const sites = [...text.matchAll(SITES)].map(([, linked, named = '']) => siteOf(linked ?? named))
  // Not every site uses the standard format for sign-ins.
  const isOtherSite = sites.length > 0 && !sites.includes(siteOf(host))
  return [
    isOtherSite && '消息里写的是另一个网站,对方可能用你的签名在那里冒充你',
    sites.length > 0 &&
      isLinked &&
      !isOtherSite &&
      '对方的网址无法核实:签名后,对方可能以你的身份登录这里写明的网站',
    // A key for this site may be used by this site.
    sites.length === 0 && isReusable(text) && '这个签名可能就是动用资产的钥匙:请只在信任的网站签名',
    GRANTS_PERMISSION.test(text) && NAMES_OTHERS,
    // Cosmos chains accept a text message or typed data as a transaction of the same key.
    /\baccount_number\b/.test(text) && UNCLEAR,
  ].filter((risk) => risk !== false)
}

/**
 * Whether a text is meant for programs. Some exchanges accept orders and payments as digits or as a
 * list of names and values.
 */
export const FOR_PROGRAMS = /^\s*([{[]|[\w+/=-]{64,}\s*$)/

type Message = {
  network: string
  /** Null for binary data. */
  preview: string | null
  isUnreadable?: boolean
  /** Shown below the network. */
  more?: Row[]
}

type Requester = Pick<SigningSiteRequest, 'host' | 'isLinked' | 't'> & {
  wallet: Pick<SigningSiteRequest['wallet'], 'addresses'>
}

/**
 * Builds the sheet of a message. A sign-in for another site would give that site access to the
 * account.
 */
export function messageSheet(
  { host, isLinked, wallet, t }: Requester,
  {
    network,
    preview,
    isUnreadable: isNoText = preview === null || isUnreadable(preview),
    more = [],
  }: Message,
) {
  const isData = isNoText || FOR_PROGRAMS.test(preview ?? '')
  const domain = siweDomain(preview ?? '')
  const signsIn = isSignIn(preview ?? '')
  const isOtherSite = domain !== null && domain !== host
  const ownAddresses = Object.values(wallet.addresses ?? {}).map((address) =>
    address?.toLowerCase(),
  )
  // Some sites pay out to an address in the text.
  const namesOthers = accountsIn(preview, '').some(
    (account) => !ownAddresses.includes(account.toLowerCase()),
  )
  const risks = [
    isOtherSite && '要登录的网站和当前页面不一致,可能是钓鱼网站',
    namesOthers && NAMES_OTHERS,
    isData && '这条消息不是文字,无法看出签名后会发生什么',
    ...(isOtherSite ? [] : textRisks(preview ?? '', host, isLinked)),
  ].filter((text) => text !== false)
  const rows: (Row | false)[] = [
    { k: t('网络'), v: network },
    signsIn && { k: t('操作'), v: `${t('登录')} ${domain || host || '-'}`, warn: isOtherSite },
    isOtherSite && { k: t('请求网站'), v: host || '-', warn: true },
    ...more,
    { k: t('签名消息'), v: preview ?? t('(二进制消息)'), warn: isData },
  ]
  return {
    rows: rows.filter((row) => row !== false),
    risks: [...new Set(risks)],
    kind: 'sign' as const,
  }
}
