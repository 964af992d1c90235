import type { GroupTicker, GroupToken, JoinMode } from '../../src/api/im'
import { decimalText } from '../../src/format/amounts'
import type { Service } from '../context'
import { ServiceError } from '../errors'

type Fields = Record<string, unknown>

const bad = () => new ServiceError(400, '请求参数有误', 'BAD_GROUP')

function words(value: unknown, limit: number): string {
  if (typeof value !== 'string' || value.trim().length > limit) throw bad()
  return value.trim()
}

const optional = (value: unknown, limit: number) =>
  value === undefined || value === null ? undefined : words(value, limit) || undefined

function yesOrNo(value: unknown): boolean {
  if (typeof value !== 'boolean') throw bad()
  return value
}

function fieldsOf(value: unknown): Fields {
  if (!value || typeof value !== 'object') throw bad()
  return value as Fields
}

export function readToken(value: unknown): GroupToken | null {
  if (value === null || value === undefined) return null
  const { chain, contract, symbol, decimals, min } = fieldsOf(value)
  const least = min === undefined || min === null ? undefined : decimalText(min)
  if (least === null || least === '0') throw bad()
  return {
    chain: words(chain, 40).toUpperCase(),
    contract: words(contract, 200),
    symbol: words(symbol, 40),
    decimals: Math.min(36, Math.max(0, Math.round(Number(decimals) || 0))),
    ...(least && { min: least }),
  }
}

export function readJoinMode(value: unknown): JoinMode {
  if (value === 'paid') throw new ServiceError(403, '付费加入暂未开放', 'NOT_OPEN')
  if (value === 'public' || value === 'apply' || value === 'token') return value
  throw bad()
}

function readTickers(value: unknown): GroupTicker[] {
  if (!Array.isArray(value) || value.length > 10) throw bad()
  return value.map((entry) => {
    const { chain, contract, symbol, name, logo } = fieldsOf(entry)
    return {
      chain: words(chain, 40),
      contract: words(contract, 200),
      symbol: words(symbol ?? '', 40),
      name: optional(name, 200),
      logo: optional(logo, 1000),
    }
  })
}

function readDapp(value: unknown) {
  if (value === null) return null
  const { name, url } = fieldsOf(value)
  const address = words(url, 512)
  if (!URL.canParse(address) || !/^https?:$/.test(new URL(address).protocol)) throw bad()
  return { name: words(name ?? '', 255), url: address }
}

/** How every setting that owner and admins may change is read. */
export const groupReaders = {
  title: (value: unknown) => {
    const title = words(value, 32)
    if (!title) throw new ServiceError(400, '请输入群名称', 'NO_TITLE')
    return title
  },
  intro: (value: unknown) => words(value, 512),
  avatarUrl: (value: unknown, { uploads }: Service) => {
    if (!uploads.holds(value)) throw bad()
    return value
  },
  joinMode: readJoinMode,
  token: readToken,
  announcement: (value: unknown) => words(value, 2000),
  muteAll: yesOrNo,
  forbidAdd: yesOrNo,
  sceneSwap: yesOrNo,
  sceneDapp: readDapp,
  tickers: readTickers,
  aiEnabled: yesOrNo,
  aiQa: yesOrNo,
  aiModerate: yesOrNo,
  aiWelcome: (value: unknown) => (value === null ? null : words(value, 500) || null),
}

/** Only the settings that were sent. */
export function readGroupChanges(service: Service, body: unknown): Fields {
  const sent = Object.entries((body ?? {}) as Fields).filter(([, value]) => value !== undefined)
  return Object.fromEntries(
    sent.map(([field, value]) => {
      if (!Object.hasOwn(groupReaders, field)) throw bad()
      return [field, groupReaders[field as keyof typeof groupReaders](value, service)]
    }),
  )
}
