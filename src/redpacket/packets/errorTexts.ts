import { humanError } from '../../ui/humanError'

const TEXTS = new Map([
  ['disabled', '红包功能暂未开放'],
  ['sceneDisabled', '该场景的红包暂未开放'],
  ['randomDisabled', '拼手气红包暂未开放'],
  ['chainOff', '该链暂未开放'],
  ['tokenOff', '该币种暂未开放'],
  ['banned', '你的账号已被限制使用红包功能'],
  ['badCount', '红包个数不正确'],
  ['countOverMembers', '红包个数不能超过群人数'],
  ['belowMinShare', '单个红包金额太小'],
  ['badAmount', '金额格式不正确'],
  ['overMaxPacket', '超过单个红包金额上限'],
  ['badExpire', '有效期不正确'],
  ['noWallet', '你在该链上还没有钱包地址'],
  ['overDailySend', '今天发出的红包金额已达上限'],
  ['tooManyFunding', '还有红包在等待到账,请稍后再发'],
  ['notMember', '你不在该群内'],
  ['groupForbid', '该群已禁止成员发红包'],
  ['blocked', '对方已将你拉黑或你已拉黑对方'],
  ['liveEnded', '直播已结束'],
  ['notInRoom', '请先进入直播间'],
  ['liveForbid', '主播已关闭观众红包'],
  ['badScene', '当前场景不能发红包'],
  ['reqNotAdmin', '只能指定你担任群主或管理员的群'],
  ['reqFollowSelf', '只能要求关注你自己'],
  ['badRequirement', '领取条件不正确'],
  ['notReady', '红包还在准备中,请稍后'],
  ['finished', '红包已被领完'],
  ['expired', '红包已过期'],
  ['already', '你已经领过这个红包了'],
  ['notInScope', '你不在这个红包的领取范围内'],
  ['needJoin', '需要先加入指定的群'],
  ['needFollow', '需要先关注指定账号'],
  ['newAccount', '账号注册时间太短,暂时不能领取这类红包'],
  ['risk', '账号存在风险,暂时不能领取'],
  ['overDailyGrab', '今天领取的红包次数已达上限'],
  ['deviceUsed', '这台设备已经领过这个红包了'],
  ['tooFast', '操作太快了,请稍后'],
  ['postGone', '帖子已删除'],
  ['notFound', '红包不存在'],
  ['notYours', '这不是你的红包'],
  ['txUsed', '这笔转账已用于另一个红包'],
  ['badTx', '交易哈希不正确'],
  ['badState', '红包状态不允许这个操作'],
  ['withdrawOff', '提取功能暂未开放'],
  ['chainPaused', '该链的提取暂时维护中,请稍后再试'],
  ['signerOff', '领取服务未就绪'],
  ['signerBusy', '领取服务繁忙,请稍后再试'],
  ['notYourAddress', '只能提取到你自己的钱包地址'],
  [
    'newWallet',
    '新添加的钱包要满 24 小时才能收款,以防有人盗用你的账户。现在可以提取到原来的钱包;原来的钱包用不了就过 24 小时再来,余额会一直保留',
  ],
  ['noBalance', '没有可提取的余额'],
  ['frozen', '你的红包余额已被冻结,请联系客服'],
  ['internal', '服务繁忙,请稍后重试'],
  ['badParam', '参数不正确'],
  ['fundFailed', '转账没有被识别,红包未生效。如果钱已转出,会在 30 分钟后自动处理'],
])

type Failure = { errKey?: unknown; message?: unknown }

/** The key of a refusal without its common start, as in "needJoin"; empty for any other failure. */
export const rpErrKey = (error: unknown): string =>
  /^rp\.err\.(.+)$/.exec(String((error as Failure | null)?.errKey ?? ''))?.[1] ?? ''

/** One sentence for whatever the red-packet service failed with. */
export function rpErrText(error: unknown, t: (text: string) => string): string {
  const known = TEXTS.get(rpErrKey(error))
  if (known) return t(known)
  // The service's own Chinese messages are meant for users.
  const { message } = Object(error) as Failure
  if (typeof message === 'string' && /[\u4E00-\u9FFF]/.test(message)) return t(message)
  return t('操作失败,请稍后重试')
}

/** The same where the wallet takes part, which fails in its own words. */
export const paymentErrText = (error: unknown, t: (text: string) => string): string =>
  rpErrKey(error) ? rpErrText(error, t) : humanError(error)
