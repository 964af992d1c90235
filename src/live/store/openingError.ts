import { ApiError } from '../../api/ApiError'

/** The messages of these errors say which word was refused. */
const SPECIFIC_CODES: unknown[] = ['OFFICIAL_NAME', 'LINK_AS_NAME', 42202]

/** Returns why a room could not be opened, as a source text, if the reason is known. */
export function openingError(error: unknown): string | undefined {
  if (!(error instanceof ApiError)) return undefined
  if (String(error.code) === '40901') return '你已有一个正在直播的房间,请先结束后再开播'
  if (String(error.code) === '42201') return '房间资料包含不被允许的内容,请修改后再试'
  if (SPECIFIC_CODES.includes(error.code)) return error.message
  return error.status === 401 ? '登录已过期,请重新登录' : undefined
}
