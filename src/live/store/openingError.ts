import { ApiError } from '../../api/ApiError'

/** Why a room could not be opened, as a source text; nothing for a general failure. */
export function openingError(error: unknown): string | undefined {
  if (!(error instanceof ApiError)) return undefined
  if (String(error.code) === '40901') return '你已有一个正在直播的房间,请先结束后再开播'
  if (String(error.code) === '42201') return '房间资料包含不被允许的内容,请修改后再试'
  if (error.code === 'OFFICIAL_NAME' || error.code === 'LINK_AS_NAME') return error.message
  return error.status === 401 ? '登录已过期,请重新登录' : undefined
}
