import {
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

/** Public requests, without a login. */
const get = (path: string) => req<Sent>('GET', path)
const inPath = encodeURIComponent

export const osdexConfig = async () => toConfig(await get('/config'))

export const osdexSymbols = async () => readList(await get('/symbols'), toSymbol)
const toOpenMark = (sent: Sent) => ({ ...sent, ...toMark(sent) })
export const osdexMarks = async () => readList(await get('/marks'), toOpenMark)
export const osdexMark = async (symbol: string) => toOpenMark(await get(`/mark/${inPath(symbol)}`))
export const osdexTickers = async () => readList(await get('/tickers'), (sent) => toTicker(sent))
export const osdexTicker = async (symbol: string) =>
  toTicker(await get(`/ticker/${inPath(symbol)}`), symbol)
export const osdexFunding = async () => readList(await get('/funding'), toFunding)

/** `group` is the price step of the rows. */
export const osdexDepth = async (symbol: string, group?: number) =>
  toDepth(await get(`/depth/${inPath(symbol)}${group ? `?group=${group}` : ''}`), symbol)

export const osdexTrades = async (symbol: string) =>
  readList(
    await get(`/trades/${inPath(symbol)}`),
    (sent, index) => toTrade(sent, index, symbol),
    symbol,
  )
