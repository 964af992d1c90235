/**
 * Turns the reason codes with which the service refuses a request into texts for the user. There
 * is one table for each action, because the same code can need another text: 'blocked' differs
 * between creating and claiming. A known code wins over the service's own message, which wins over
 * a general text.
 */
type Refusal = { reason?: string; message?: string }

const CREATION = new Map([
  ['no_wallet', '未找到你的钱包地址,请先创建钱包'],
  ['blocked', '账号异常,暂不能发红包'],
  ['escrow_busy', '当前红包发放较多,请稍后再试'],
  ['not_configured', 'Telegram 核验暂未配置,请改用其它门槛'],
  ['wrong_sender', '入池转账的转出钱包与红包创建者不一致,请用主钱包完成'],
  ['fund_reused', '该笔转账已被占用,请重新转账'],
  ['no_matching_transfer', '未查到到账,交易可能还在确认,请稍后重试上报'],
  ['bad_status', '红包状态不允许入池'],
])

const CLAIM = new Map([
  ['x_required', '请先完成 X(推特)关注验证'],
  ['not_following', '请先完成 X(推特)关注验证'],
  ['tg_required', '请先完成 Telegram 群验证'],
  ['not_joined', '请先完成 Telegram 群验证'],
  ['invite_required', '邀请人数还不够'],
  ['ended', '红包已过期'],
  ['expired', '红包已过期'],
  ['empty', '红包已被抢光'],
  ['claimed', '你已经领过这个红包'],
  ['not_new_user', '该红包仅限新用户,你已领过其它红包'],
  ['blocked', '账号异常,暂不能领取'],
])

const FOLLOW = new Map([
  ['not_following', '尚未关注指定账号'],
  ['x_taken', '该 X 账号已被其它用户绑定'],
])

/**
 * For this one reason the order is reversed: the service's message comes first. `||` is used so
 * that an empty message also falls through to the fixed text.
 */
export function creationRefusal({ reason = '', message }: Refusal): string {
  if (reason === 'bot_not_in_group') return message || '请先把机器人拉进该 Telegram 群,再发红包'
  return CREATION.get(reason) ?? (message || '操作失败,请重试')
}

export const claimRefusal = ({ reason = '', message }: Refusal) =>
  CLAIM.get(reason) ?? (message || '领取失败,请重试')

export const followRefusal = ({ reason = '', message }: Refusal) =>
  FOLLOW.get(reason) ?? (message || '验证失败,请重试')
