/**
 * Supplies the English for common buttons, time spans and error messages, keyed by Chinese text
 * that must match character for character. '操作失败,请重试' appears twice, once with an ASCII comma and
 * once with a full-width one, and '{n} 天' differs from '{n}天' by a space, so merging such pairs
 * would leave one spelling without its entry. The spaces in ' and ' belong to the value, because
 * it joins two words. With {h} as 2 and {m} as 5, '{h}小时{m}分钟' reads "2 hr 5 min". The miner-fee
 * message names {coin} twice, so both places need the value.
 */
export const ui: Record<string, string> = {
  // Words of many screens
  取消: 'Cancel',
  确认: 'Confirm',
  确定: 'OK',
  重试: 'Retry',
  返回: 'Back',
  完成: 'Done',
  关闭: 'Close',
  稍后: 'Later',
  重命名: 'Rename',
  复制: 'Copy',
  点击复制: 'Tap to copy',
  已复制: 'Copied',
  和: ' and ',
  // A measure word: the count before it stands alone in English.
  人: '',
  // Times
  '10 分钟': '10 minutes',
  '1 小时': '1 hour',
  '1 天': '1 day',
  '7 天': '7 days',
  '30 天': '30 days',
  '{n} 天': '{n} days',
  '{n}分钟': '{n} min',
  '{n}小时': '{n} hr',
  '{h}小时{m}分钟': '{h} hr {m} min',
  '{n}天': '{n} days',
  小时: 'hr',
  分钟: 'min',
  // Languages
  跟随系统: 'Follow system',
  语言已切换: 'Language changed',
  '阿拉伯语为从右到左布局,请重启 App 以完整生效。':
    'Arabic reads from right to left. Restart the app to finish the change.',
  // What went wrong
  操作失败: 'Something went wrong',
  '操作失败,请重试': 'Something went wrong. Please try again.',
  '操作失败，请重试': 'Something went wrong, please try again',
  '数据较大或网络受限,请稍后重试':
    'This is too much for your connection right now. Please try again later.',
  '服务暂时繁忙,请稍后重试': "We're busy right now. Please try again later.",
  'TRON 账户手续费资源不足:发送 USDT 等代币需要该地址有少量 TRX(约 {n} TRX)来支付带宽/能量。请先往该 TRON 地址转入一点 TRX 再试。':
    'You need a little TRX (about {n} TRX) to send USDT and other tokens on TRON. Add some to this address, then try again.',
  '对方的合约不接受这笔交易,没有发出':
    "The recipient's contract doesn't accept this payment. Nothing was sent.",
  '多次验证失败,生物识别已被锁定;请锁屏后用设备密码解锁,再回来重试':
    'Too many failed attempts. Lock your phone, unlock it with your passcode, then come back and try again.',
  '人脸或指纹验证未通过,请重新验证':
    "We couldn't recognize your face or fingerprint. Please try again.",
  你取消了操作: 'You cancelled this',
  '本设备的签名密钥未就绪:请退出后用通行密钥重新登录;若换过手机或重装过 App,请先用恢复码恢复钱包再转账':
    "This phone can't sign yet. Sign out, then sign in again with your passkey. New phone, or reinstalled the app? Restore your wallet with your recovery code first.",
  '请检查恢复码是否正确,或重试。': 'Check your recovery code, or try again.',
  请检查所选网络是否与地址匹配: 'Make sure the network matches the address',
  '该合约当前触发风控或暂停开仓(价格波动过大或休市),暂时无法下单,请稍后再试或换个合约':
    "You can't open new positions here right now. The price is moving too fast, or the market is closed. Try again later or choose another market.",
  '操作过于频繁,请稍后再试': "That's too fast. Please try again later.",
  '平台暂时关闭了合约下单,请稍后再试': 'Perps orders are paused right now. Please try again later.',
  'SOL 余额不足以完成跨链(含网络费与桥接临时账户租金),请减少金额或向该 Solana 地址充值后重试':
    'You need more SOL to cover the network fee and a small deposit. Lower the amount or add SOL to this address, then try again.',
  '价格波动超过滑点,调高滑点或重新报价后重试':
    'The price moved more than your slippage allows. Raise the slippage or get a new quote, then try again.',
  '交易模拟未通过(可能金额过小、余额不足或路由暂不可用),换个金额或稍后再试':
    "This trade wouldn't go through. The amount may be too small, or your balance too low. Try another amount, or try again later.",
  '交易已过期,请重新报价后重试': 'This took too long. Get a new quote and try again.',
  '签名校验失败,请重试': "We couldn't verify the signature. Please try again.",
  '余额不足,或不够支付网络手续费': "You don't have enough for this and the network fee",
  '代币授权没完成,请重试': "The approval didn't go through. Please try again.",
  '价格波动超过滑点,调高滑点后重试':
    'The price moved more than your slippage allows. Raise the slippage and try again.',
  该链暂无行情数据源: 'No market data for this chain yet',
  '当前没有可用路由,换个金额或币种试试':
    "We can't find a way to make this swap right now. Try another amount or token.",
  '网络超时,请重试': 'This took too long. Please try again.',
  '交易校验失败,请检查收款地址与余额':
    "We couldn't verify this transaction. Check the recipient's address and your balance.",
  '应用有一部分没有载入。请检查网络,刷新页面后再试。':
    "Part of the app didn't load. Check your connection, reload the page and try again.",
  '网络异常,请检查网络后重试': 'Network error. Check your connection and try again.',
  '本链 {coin} 不足以支付矿工费,请先往该地址转入少量 {coin} 作为 gas 后再试':
    'Not enough {coin} for the network fee. Add a little {coin} to this address, then try again.',
  '请稍候,不用再点': 'One moment, no need to tap again.',
}
