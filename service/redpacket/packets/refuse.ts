import { ServiceError } from '../../errors'

/** Every refusal has a key that the app decides by, and a sentence for whoever reads it. */
const REFUSALS = {
  tokenOff: [400, '该币种暂未开放'],
  badCount: [400, '红包个数不正确'],
  countOverMembers: [400, '红包个数不能超过群人数'],
  belowMinShare: [400, '单个红包金额太小'],
  badAmount: [400, '金额格式不正确'],
  overMaxPacket: [400, '超过单个红包金额上限'],
  badExpire: [400, '有效期不正确'],
  noWallet: [400, '你在该链上还没有钱包地址'],
  tooManyFunding: [429, '还有红包在等待到账,请稍后再发'],
  notMember: [403, '你不在该群内'],
  blocked: [403, '对方已将你拉黑或你已拉黑对方'],
  liveEnded: [403, '直播已结束'],
  notInRoom: [403, '请先进入直播间'],
  muted: [403, '你已被禁言'],
  badScene: [400, '当前场景不能发红包'],
  reqNotAdmin: [403, '只能指定你担任群主或管理员的群'],
  reqFollowSelf: [400, '只能要求关注你自己'],
  badRequirement: [400, '领取条件不正确'],
  notReady: [409, '红包还在准备中,请稍后'],
  finished: [409, '红包已被领完'],
  expired: [409, '红包已过期'],
  already: [409, '你已经领过这个红包了'],
  notInScope: [403, '你不在这个红包的领取范围内'],
  needJoin: [403, '需要先加入指定的群'],
  needFollow: [403, '需要先关注指定账号'],
  postGone: [404, '帖子已删除'],
  notFound: [404, '红包不存在'],
  notYours: [403, '这不是你的红包'],
  txUsed: [409, '这笔转账已用于另一个红包'],
  badTx: [400, '交易哈希不正确'],
  badState: [409, '红包状态不允许这个操作'],
  signerOff: [503, '领取服务未就绪'],
  notYourAddress: [403, '只能提取到你自己的钱包地址'],
  newWallet: [
    403,
    '新添加的钱包要满 24 小时才能收款,以防有人盗用你的账户。现在可以提取到原来的钱包;原来的钱包用不了就过 24 小时再来,余额会一直保留',
  ],
  noBalance: [409, '没有可提取的余额'],
  badParam: [400, '参数不正确'],
} as const

export function refuse(key: keyof typeof REFUSALS, details?: ServiceError['details']) {
  const [status, message] = REFUSALS[key]
  return new ServiceError(status, message, undefined, `rp.err.${key}`, details)
}
