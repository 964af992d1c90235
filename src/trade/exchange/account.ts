import {
  type PerpAccount,
  type PerpFill,
  type PerpOrder,
  type PerpOrderPreview,
  type PerpPosition,
  type PerpSide,
  type PerpTrigger,
  type PerpTwap,
  readList,
  toAccount,
  toFill,
  toOrder,
  toPosition,
  toPreview,
  toTrigger,
  toTwap,
} from './records'
import { req } from './request'

/** Everything here is about the current login's address. */
const get = <Answer>(path: string) => req<Answer>('GET', path, { auth: true })

export const osdexAccountMe = async (): Promise<PerpAccount> => toAccount(await get('/account/me'))

export const osdexPositionsMe = async (): Promise<PerpPosition[]> =>
  readList(await get('/positions/me'), toPosition)

export const osdexOrdersMe = async (): Promise<PerpOrder[]> =>
  readList(await get('/orders/me'), toOrder)

export const osdexFillsMe = async (): Promise<PerpFill[]> =>
  readList(await get('/fills/me'), toFill)

export const osdexTriggersMe = async (): Promise<PerpTrigger[]> =>
  readList(await get('/triggers/me'), toTrigger)

export const osdexTwapsMe = async (): Promise<PerpTwap[]> =>
  readList(await get('/twaps/me'), toTwap)

export type PreviewRequest = { symbol: string; qty?: number; leverage: number; side: PerpSide }

export async function osdexOrderPreview(asked: PreviewRequest): Promise<PerpOrderPreview> {
  const { symbol, qty = 0, leverage, side } = asked
  const query = `symbol=${encodeURIComponent(symbol)}&leverage=${leverage}&side=${side}`
  return toPreview(await get(`/order-preview?${query}${qty > 0 ? `&qty=${qty}` : ''}`), asked)
}
