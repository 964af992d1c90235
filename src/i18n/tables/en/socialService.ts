/*
 * Holds the English for social notices, price alerts and errors, looked up by their Chinese text.
 * Titles such as '{name} 有新成交' and lines such as '买入 {symbol}' are separate entries, so each must
 * read well alone. The type import is erased when compiled, so loading this table does not load
 * the i18n module.
 */
import type { TranslationTable } from '../../i18n'

/**
 * Keep the names in braces unchanged when rewording, since they mark where values go: with
 * {symbol} as SOL and {target} as 200, '{symbol} 已突破 {target}' reads "SOL rose above 200", and the
 * 已跌破 entry reads "SOL fell below 200". 已平多 and '平多 {symbol}' are different keys, one without a
 * token and one with it.
 */
export const socialService: TranslationTable = {
  '欢迎来到 Zelvian 社交。在这里看看大家在买什么、聊什么,也可以分享你自己的交易观点。':
    'Welcome to Zelvian Social. See what people are buying and talking about, and share your own views on the market.',
  '你的成交默认只有自己能看到。想展示实盘,可以在「编辑资料」里公开持仓和盈亏,或在发布动态时关联一笔成交。':
    'Only you can see your trades by default. To show them, make your holdings and PnL public under "Edit profile", or link a trade when you write a post.',
  '小心骗局:官方不会私信索要助记词、私钥或恢复码。遇到可疑的人或内容,请拉黑并举报。':
    'Watch out for scams: we never message you to ask for a recovery phrase, private key or recovery code. Block and report suspicious people and posts.',
  '关注聪明钱频道和交易者,他们有新动作时会第一时间提醒你。跟单前请自己做好研究。':
    'Follow smart-money channels and traders to hear about their moves right away. Do your own research before you copy a trade.',
  内容过长: 'This text is too long.',
  请输入内容: 'Write something first.',
  内容不存在或已删除: 'This content does not exist or was deleted.',
  成交不存在: 'This trade does not exist.',
  '{name} 赞了你的动态': '{name} liked your post',
  '{name} 评论了你的动态': '{name} commented on your post',
  '{name} 转发了你的动态': '{name} reposted your post',
  '该代币在 Zelvian 的代币清单中': 'This token is on the Zelvian token list.',
  '该代币不在 Zelvian 的代币清单中': 'This token is not on the Zelvian token list.',
  '该代币暂无价格,无法设置提醒': 'This token has no price yet, so no alert can be set.',
  '提醒数量已达上限,请先删除一些': 'You have too many alerts. Delete some first.',
  '{name} 有新成交': '{name} made a trade',
  '买入 {symbol}': 'Bought {symbol}',
  '卖出 {symbol}': 'Sold {symbol}',
  已平多: 'Closed long',
  已平空: 'Closed short',
  '开多 {symbol}': 'Went long on {symbol}',
  '开空 {symbol}': 'Went short on {symbol}',
  '平多 {symbol}': 'Closed a long on {symbol}',
  '平空 {symbol}': 'Closed a short on {symbol}',
  '{symbol} 已突破 {target}': '{symbol} rose above {target}',
  '{symbol} 已跌破 {target}': '{symbol} fell below {target}',
  '现价 {price}': 'Current price: {price}',
  信号不存在或已过期: 'This signal does not exist or has expired.',
  交易者不存在: 'This trader does not exist.',
  '合约频道:{name} 有新动作': 'Perps channel: {name} made a move',
  'Meme 频道:{name} 有新动作': 'Meme channel: {name} made a move',
  '现货频道:{name} 有新动作': 'Spot channel: {name} made a move',
}
