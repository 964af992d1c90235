/*
 * Fetches the account data of the current login and turns raw records into typed ones. Orders,
 * TWAPs and fills are also remembered in one module-wide object, marked with the address they
 * belong to. Readers get that object only while the same address is active, so a change of login
 * hides the old lists without any clearing.
 */
import {
  type PerpFill,
  type PerpOrder,
  type PerpSide,
  type PerpTwap,
  type RawRecord,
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
import { osdexActiveAddr } from './session'

/** Requests about the account of the current login. */
const get = (path: string) => req<RawRecord>('GET', path, { auth: true })

export const osdexAccountMe = async () => toAccount(await get('/account/me'))
export const osdexPositionsMe = async () => readList(await get('/positions/me'), toPosition)
export const osdexTriggersMe = async () => readList(await get('/triggers/me'), toTrigger)

type Lists = { of?: string | null; orders?: PerpOrder[]; twaps?: PerpTwap[]; fills?: PerpFill[] }
let lists: Lists = {}

/** The last responses about the current login's orders and trades. Lists that weren't loaded are missing. */
export const lastLists = (): Lists => (lists.of === osdexActiveAddr() ? lists : {})

/** Forgets the lists, which may or may not contain a new order. */
export function invalidateLists(): void {
  // Replaces the object instead of emptying it. A request still under way holds the old one, so
  // its late answer can't bring outdated lists back.
  lists = {}
}

function noted<Name extends 'orders' | 'twaps' | 'fills', Item>(
  name: Name,
  toItem: Parameters<typeof readList<Item>>[1],
) {
  return async (): Promise<Item[]> => {
    // Taken before the request, because the active login can change while it runs.
    const of = osdexActiveAddr()
    // Starts afresh only for another address, so the three loaders add to the same object for one
    // login.
    if (lists.of !== of) lists = { of }
    // Keeps hold of this object across the `await`. If the lists are replaced meanwhile, the
    // answer lands in the dropped object and not among another login's data. The caller still gets
    // its result.
    const noteIn = lists
    const found = readList(await get(`/${name}/me`), toItem)
    Object.assign(noteIn, { [name]: found })
    return found
  }
}

export const osdexOrdersMe = noted('orders', toOrder)
export const osdexTwapsMe = noted('twaps', toTwap)
export const osdexFillsMe = noted('fills', toFill)

type PreviewRequest = { symbol: string; qty?: number; leverage: number; side: PerpSide }

export async function osdexOrderPreview(request: PreviewRequest) {
  const { symbol, qty = 0, leverage, side } = request
  const query = `symbol=${encodeURIComponent(symbol)}&leverage=${leverage}&side=${side}`
  // Without a positive quantity the parameter is left out altogether, so a missing `qty` and 0
  // send the same query.
  return toPreview(await get(`/order-preview?${query}${qty > 0 ? `&qty=${qty}` : ''}`), request)
}
