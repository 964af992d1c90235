import {
  type OsdexConfig,
  type PerpDepth,
  type PerpFunding,
  type PerpMark,
  type PerpSymbol,
  type PerpTicker,
  type PerpTrade,
  type Sent,
  toConfig,
  toDepth,
  toFunding,
  toMark,
  toSymbol,
  toTicker,
  toTrade,
} from './records'
import { req } from './request'

/** Everything here is open to anybody. */
const get = <Answer>(path: string) => req<Answer>('GET', path)
const inPath = encodeURIComponent

export const osdexConfig = async (): Promise<OsdexConfig> => toConfig(await get('/config'))

export async function osdexSymbols(): Promise<PerpSymbol[]> {
  const entries = await get<unknown[] | null>('/symbols')
  return (entries ?? []).map(toSymbol).filter((market) => market !== null)
}

export const osdexMarks = async (): Promise<(Sent & PerpMark)[]> =>
  (await get<Sent[]>('/marks')).map((sent) => ({ ...sent, ...toMark(sent) }))

export async function osdexMark(symbol: string): Promise<Sent & PerpMark> {
  const sent = await get<Sent>(`/mark/${inPath(symbol)}`)
  return { ...sent, ...toMark(sent) }
}

export const osdexTickers = async (): Promise<PerpTicker[]> =>
  (await get<Sent[]>('/tickers')).map((sent) => toTicker(sent))

export const osdexTicker = async (symbol: string): Promise<PerpTicker> =>
  toTicker(await get(`/ticker/${inPath(symbol)}`), symbol)

/** `group` joins the prices into steps of that size. */
export async function osdexDepth(symbol: string, group?: number): Promise<PerpDepth> {
  const query = group ? `?group=${group}` : ''
  return toDepth(await get(`/depth/${inPath(symbol)}${query}`), symbol)
}

export const osdexFunding = async (): Promise<PerpFunding[]> =>
  (await get<Sent[]>('/funding')).map(toFunding)

export const osdexTrades = async (symbol: string): Promise<PerpTrade[]> =>
  (await get<Sent[]>(`/trades/${inPath(symbol)}`)).map((sent, index) =>
    toTrade(sent, index, symbol),
  )
