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
    'Arabic is laid out from right to left. Restart the app for the change to take full effect.',
  // What went wrong
  操作失败: 'Something went wrong',
  '操作失败,请重试': 'Something went wrong. Please try again.',
  '操作失败，请重试': 'Something went wrong, please try again',
  '数据较大或网络受限,请稍后重试':
    'The data is too large or your network is restricted. Please try again later.',
  '服务暂时繁忙,请稍后重试': 'The service is busy right now. Please try again later.',
  'TRON 账户手续费资源不足:发送 USDT 等代币需要该地址有少量 TRX(约 {n} TRX)来支付带宽/能量。请先往该 TRON 地址转入一点 TRX 再试。':
    'Not enough TRON resources for the fee: to send USDT and other tokens, this address needs a little TRX (about {n} TRX) to pay for bandwidth and energy. Send some TRX to this TRON address first, then try again.',
  '对方的合约不接受这笔交易,没有发出':
    "The recipient's contract does not accept this. Nothing was sent.",
  '多次验证失败,生物识别已被锁定;请锁屏后用设备密码解锁,再回来重试':
    'Too many failed attempts; biometrics are locked. Lock your screen, unlock it with your device passcode, then come back and try again.',
  '人脸或指纹验证未通过,请重新验证': 'Face or fingerprint not recognized. Please verify again.',
  你取消了操作: 'You cancelled the operation',
  '本设备的签名密钥未就绪:请退出后用通行密钥重新登录;若换过手机或重装过 App,请先用恢复码恢复钱包再转账':
    "The signing key on this device isn't ready. Sign out, then sign in again with your passkey. If you changed phones or reinstalled the app, restore your wallet with the recovery code before you transfer.",
  '请检查恢复码是否正确,或重试。': 'Check that the recovery code is correct, or try again.',
  请检查所选网络是否与地址匹配: 'Check that the selected network matches the address',
  '该合约当前触发风控或暂停开仓(价格波动过大或休市),暂时无法下单,请稍后再试或换个合约':
    'This market is under risk control or closed to new positions (sharp price moves or market closed). Please try again later or choose another market.',
  '操作过于频繁,请稍后再试': 'Too many requests. Please try again later.',
  '平台暂时关闭了合约下单,请稍后再试':
    'Perps orders are temporarily turned off. Please try again later.',
  'SOL 余额不足以完成跨链(含网络费与桥接临时账户租金),请减少金额或向该 Solana 地址充值后重试':
    'Not enough SOL for this cross-chain transfer (including the network fee and rent for temporary bridge accounts). Lower the amount or top up this Solana address, then try again.',
  '价格波动超过滑点,调高滑点或重新报价后重试':
    'The price moved beyond your slippage. Raise the slippage or get a new quote, then try again.',
  '交易模拟未通过(可能金额过小、余额不足或路由暂不可用),换个金额或稍后再试':
    'The transaction failed its simulation (the amount may be too small, the balance too low, or the route unavailable). Try another amount or try again later.',
  '交易已过期,请重新报价后重试': 'The transaction has expired. Get a new quote and try again.',
  '签名校验失败,请重试': 'The signature could not be verified. Please try again.',
  '余额不足,或不够支付网络手续费': 'Your balance is too low, or does not cover the network fee',
  '代币授权没完成,请重试': 'The token approval did not complete. Please try again.',
  '价格波动超过滑点,调高滑点后重试':
    'The price moved beyond your slippage. Raise the slippage and try again.',
  该链暂无行情数据源: 'No market data source for this chain yet',
  '当前没有可用路由,换个金额或币种试试':
    'No route available right now. Try another amount or token.',
  '网络超时,请重试': 'The network timed out. Please try again.',
  '交易校验失败,请检查收款地址与余额':
    'The transaction failed validation. Check the recipient address and your balance.',
  '应用有一部分没有载入。请检查网络,刷新页面后再试。':
    'Part of the app did not load. Check your connection, reload the page and try again.',
  '网络异常,请检查网络后重试': 'Network error. Check your connection and try again.',
  '本链 {coin} 不足以支付矿工费,请先往该地址转入少量 {coin} 作为 gas 后再试':
    'Not enough {coin} on this chain to pay the network fee. Send a little {coin} to this address for gas first, then try again.',
  '请稍候,不用再点': 'Please wait, no need to tap again.',
}
