import { isSignIn, siweDomain } from '../../links/siteNames'
import type { Row } from './signRequest'

/** Text whose every sign can be seen, tabs and line breaks aside. */
const READABLE = /^[\t\n\r\x20-\x7e\u00a0-\u{10ffff}]*$/u

/** Strict: bytes that are no text give null. */
function utf8Text(bytes: Uint8Array): string | null {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return null
  }
}

/** The message in words, where its bytes are such. */
export function msgPreview(message: unknown): string {
  const text = typeof message === 'string' ? message : (JSON.stringify(message) ?? '')
  const digits = /^(?:0x)?((?:[0-9a-f]{2})+)$/i.exec(text)?.[1]
  const bytes = digits?.match(/../g)?.map((pair) => Number.parseInt(pair, 16))
  const words = bytes ? utf8Text(Uint8Array.from(bytes)) : null
  return words && READABLE.test(words) ? words : text
}

/** What hardly any hash reads as, however long somebody tries. */
const PLAIN = /^[\w\s.,:!?\p{Script=Han}-]*$/u

/**
 * Whether a message is bytes that are no text: they could stand for anything. A site can try out payments
 * of a shared account until the hash of one reads as letters.
 */
export function isUnreadable(message: string): boolean {
  if (!/^0x([0-9a-f]{2})+$/i.test(message)) return false
  const words = msgPreview(message)
  return words === message || (message.length === 66 && !PLAIN.test(words))
}

function base64Text(base64: string): string | null {
  try {
    return utf8Text(Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)))
  } catch {
    return null
  }
}

/** A message that arrives as base64; null when it is no text that can be read. */
export function base64Preview(base64: string): string | null {
  const words = base64Text(base64)
  return words && READABLE.test(words) ? words : null
}

type Message = {
  network: string
  /** Null for bytes that are no text. */
  preview: string | null
  isUnreadable?: boolean
  /** Of the page that asks. */
  host: string
  /** It says itself which host that is. */
  isLinked?: boolean
  /** Stand below the network. */
  more?: Row[]
  t(text: string): string
}

/** The sheet of a message. A signature that signs its owner in at another site gives that site away. */
export function messageSheet({
  network,
  preview,
  isUnreadable = preview === null,
  host,
  isLinked = false,
  more = [],
  t,
}: Message) {
  const domain = siweDomain(preview ?? '')
  const signsIn = isSignIn(preview ?? '')
  const isElsewhere = domain !== null && domain !== host
  const risks = [
    isElsewhere && '要登录的网站和当前页面不一致,可能是钓鱼网站',
    signsIn &&
      isLinked &&
      !isElsewhere &&
      '对方的网址无法核实:签名后,对方可能以你的身份登录这里写明的网站',
    isUnreadable && '这条消息不是文字,无法看出签名后会发生什么',
  ].filter((text) => text !== false)
  const rows: (Row | false)[] = [
    { k: t('网络'), v: network },
    signsIn && { k: t('操作'), v: `${t('登录')} ${domain || host || '-'}`, warn: isElsewhere },
    isElsewhere && { k: t('请求网站'), v: host || '-', warn: true },
    ...more,
    { k: t('签名消息'), v: preview ?? t('(二进制消息)'), warn: isUnreadable },
  ]
  return {
    rows: rows.filter((row) => row !== false),
    risks,
    kind: 'sign' as const,
  }
}
