/*
 * Reads the exchange's public market data. Each function requests one path and passes the raw
 * answer to a converter; lists go through `readList`, which throws if the answer isn't an array.
 */
import {
  type RawRecord,
  readList,
  toConfig,
  toDepth,
  toFunding,
  toMark,
  toSymbol,
  toTicker,
  toTrade,
} from './records'
import { req } from './request'

/** Public requests, without a login. */
const get = (path: string) => req<RawRecord>('GET', path)
const inPath = encodeURIComponent

export const osdexConfig = async () => toConfig(await get('/config'))

export const osdexSymbols = async () => readList(await get('/symbols'), toSymbol)
/**
 * The converted fields come last, so they replace raw ones of the same name while the others stay.
 */
const toOpenMark = (raw: RawRecord) => ({ ...raw, ...toMark(raw) })
export const osdexMarks = async () => readList(await get('/marks'), toOpenMark)
export const osdexMark = async (symbol: string) => toOpenMark(await get(`/mark/${inPath(symbol)}`))
/**
 * Passed directly, `toTicker` would receive the list index as its `symbol`.
 */
export const osdexTickers = async () => readList(await get('/tickers'), (raw) => toTicker(raw))
export const osdexTicker = async (symbol: string) =>
  toTicker(await get(`/ticker/${inPath(symbol)}`), symbol)
export const osdexFunding = async () => readList(await get('/funding'), toFunding)

/** `group` is the price step of the rows. */
export const osdexDepth = async (symbol: string, group?: number) =>
  toDepth(await get(`/depth/${inPath(symbol)}${group ? `?group=${group}` : ''}`), symbol)

/**
 * The requested symbol stands in for entries that name none, which `readList` would otherwise
 * skip.
 */
export const osdexTrades = async (symbol: string) =>
  readList(
    await get(`/trades/${inPath(symbol)}`),
    (raw, index) => toTrade(raw, index, symbol),
    symbol,
  )
