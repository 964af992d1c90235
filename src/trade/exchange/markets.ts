import {
  type OsdexConfig,
  type PerpDepth,
  type PerpFunding,
  type PerpMark,
  type PerpSymbol,
  type PerpTicker,
  type PerpTrade,
  readList,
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
  readList(await get('/marks'), (sent) => ({ ...sent, ...toMark(sent) }))

export async function osdexMark(symbol: string): Promise<Sent & PerpMark> {
  const sent = await get<Sent>(`/mark/${inPath(symbol)}`)
  return { ...sent, ...toMark(sent) }
}

export const osdexTickers = async (): Promise<PerpTicker[]> =>
  readList(await get('/tickers'), (sent) => toTicker(sent))

export const osdexTicker = async (symbol: string): Promise<PerpTicker> =>
  toTicker(await get(`/ticker/${inPath(symbol)}`), symbol)

/** `group` joins the prices into steps of that size. */
export async function osdexDepth(symbol: string, group?: number): Promise<PerpDepth> {
  const query = group ? `?group=${group}` : ''
  return toDepth(await get(`/depth/${inPath(symbol)}${query}`), symbol)
}

export const osdexFunding = async (): Promise<PerpFunding[]> =>
  readList(await get('/funding'), toFunding)

export const osdexTrades = async (symbol: string): Promise<PerpTrade[]> =>
  readList(
    await get(`/trades/${inPath(symbol)}`),
    (sent, index) => toTrade(sent, index, symbol),
    symbol,
  )
