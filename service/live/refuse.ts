import { ServiceError } from '../errors'

/** Errors with a code that the app knows. */
const REFUSALS = {
  kicked: [403, '你已被房主移出该房间,暂时无法再次进入', 40307],
  needPass: [403, '需要进入口令', 40311],
  notFound: [404, '房间不存在,请检查房间号', 40401],
  alreadyLive: [409, '你已有一个正在直播的房间,请先结束后再开播', 40901],
  ended: [410, '该直播已结束', 41001],
  swindle: [422, '不能向别人索要助记词、私钥或验证码', 42202],
  notInRoom: [403, '你已不在房间内', 40301],
  noRight: [403, '你没有权限进行此操作', 40302],
  apart: [403, '你无法进入这个直播间。如果你屏蔽了房主,请先解除屏蔽。', 40309],
  muted: [403, '你已被禁言', 40308],
  full: [409, '麦位已满', 40902],
  badParam: [400, '请求参数有误', 40001],
  tooFast: [429, '操作太频繁,请稍后再试', 42901],
} as const

export function refuse(reason: keyof typeof REFUSALS) {
  const [status, message, code] = REFUSALS[reason]
  return new ServiceError(status, message, code)
}

/** An error of media, player or shared screens, with a message key of the app. */
export const refuseKey = (errKey: string, status = 403) =>
  new ServiceError(status, '操作失败,请稍后重试', undefined, errKey)
