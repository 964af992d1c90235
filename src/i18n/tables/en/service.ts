/**
 * Supplies English for request errors, account security notices, code messages, promotional lines,
 * token checks and transfer activity, keyed by the full Chinese text. Placeholders are matched by
 * name, not position, because English reorders them: wallet Main, amount 5 and symbol USDT give
 * "Sent 5 USDT from Main", though the Chinese puts the wallet first. Swap and bridge lines come in
 * pairs, with and without {wallet}, so a sentence without a wallet name leaves no gap. Limits such
 * as 10 minutes, 2 GB and 3 free payments are written into key and value alike, so a changed limit
 * means editing both sides.
 */
export const service: Record<string, string> = {
  请求参数有误: "Something's wrong with this request.",
  请求被拒绝: "We couldn't accept this request.",
  接口不存在: "This page doesn't exist.",
  图片不存在: "We can't find this picture.",
  '登录已失效,请重新登录': "You've been signed out. Please sign in again.",
  请输入有效的邮箱地址: 'Enter a valid email address.',
  验证码错误或已过期: 'This code is wrong or has expired.',
  '验证已过期,请重新获取验证码': 'Your verification has expired. Request a new code.',
  该邮箱还没有账户: "There's no account with this email yet.",
  设备不存在或已注销: 'This device is already signed out.',
  不支持的网络: "We don't support this network.",
  钱包不存在: "We can't find this wallet.",
  请填写地址: 'Enter an address.',
  联系人不存在: "This contact doesn't exist anymore.",
  代付记录不存在: "We can't find this free payment.",
  合约地址格式不对: "This doesn't look like a contract address.",
  '欢迎使用 Zelvian': 'Welcome to Zelvian',
  '每个新钱包都会在各条链上收到少量资金,可以马上试试收款和转账。':
    'We put a little money on each chain in your new wallet, so you can try sending and receiving right away.',
  账户有新的登录: 'New sign-in to your account',
  有人试图窃取钱包密钥: 'Someone tried to steal your wallet keys',
  '有设备用「{wallet}」的密钥发来了伪造的签名数据,没有签名。请注销不认识的设备,并尽快把资产转到新钱包。':
    'A device with the keys of "{wallet}" sent fake signing data. Nothing was signed. Sign out any devices you don\'t know, and move your money to a new wallet soon.',
  账户有了新的通行密钥: 'Your account has a new passkey',
  '有一台设备为你的账户创建了通行密钥。如果不是你本人操作,请立即注销不认识的设备,并检查你的邮箱是否安全。':
    "A device created a passkey for your account. If this wasn't you, sign out any devices you don't know right away, and make sure your email is safe.",
  账户有了新的恢复码: 'Your account has a new recovery code',
  '新的恢复码加上你的邮箱就能找回钱包。如果不是你本人操作,请立即更换恢复码,并注销不认识的设备。':
    "Anyone with the new code and your email can restore your wallets. If this wasn't you, replace the recovery code now and sign out any devices you don't know.",
  '你的账户刚刚在 {device} 上登录。如果不是你本人,请立即注销该设备。':
    "Someone just signed in to your account on {device}. If this wasn't you, sign that device out right away.",
  '收到 {amount} {symbol}': 'Received {amount} {symbol}',
  '来自 {from}': 'From {from}',
  '已转出 {amount} {symbol}': 'Sent {amount} {symbol}',
  '转账失败:{amount} {symbol}': 'Transfer failed: {amount} {symbol}',
  '发往 {to}': 'To {to}',
  你的登录验证码: 'Your sign-in code',
  设置恢复码的验证码: 'Your code to set a recovery code',
  更换恢复码的验证码: 'Your code to replace the recovery code',
  '验证码 {code},10 分钟内有效。请勿告诉任何人。':
    '{code} is your code. It works for 10 minutes. Never share it with anyone.',
  '一个账户,多条链': 'One account, many chains',
  资产都在这里: 'All your assets in one place',
  '每天 3 笔免费代付': '3 free payments a day',
  '扫一扫,就能收款': 'Get paid with a scan',
  把地址变成二维码: 'Your address as a QR code',
  '{month}空投': '{month} airdrop',
  'DApp 练习场': 'DApp playground',
  '连接钱包、签名、转账:在本地链上放心试一遍。':
    'Connect, sign and pay: try it all on local chains.',
  合约已开源: 'Open source',
  可正常卖出: 'Can be sold',
  买入税: 'Buy tax',
  卖出税: 'Sell tax',
  可增发: 'Can be minted',
  可冻结地址: 'Can freeze wallets',
  '从{wallet}转出 {amount} {symbol} 失败': 'Sending {amount} {symbol} from {wallet} failed',
  '在{wallet}用 {amount} {symbol} 换得 {toAmount} {toSymbol}':
    'Swapped {amount} {symbol} for {toAmount} {toSymbol} in {wallet}',
  '用 {amount} {symbol} 换得 {toAmount} {toSymbol}':
    'Swapped {amount} {symbol} for {toAmount} {toSymbol}',
  '在{wallet}跨链用 {amount} {symbol} 换得 {toAmount} {toSymbol}':
    'Bridged {amount} {symbol} to {toAmount} {toSymbol} in {wallet}',
  '跨链用 {amount} {symbol} 换得 {toAmount} {toSymbol}':
    'Bridged {amount} {symbol} to {toAmount} {toSymbol}',
  '{wallet}收到 {amount} {symbol}': 'Received {amount} {symbol} in {wallet}',
  '从{wallet}转出 {amount} {symbol}': 'Sent {amount} {symbol} from {wallet}',
  你换得的币已到账: 'The coins you swapped for have arrived',
  来自红包活动: 'From a red packet campaign',
  来自空投活动: 'From an airdrop',
  来自直播间的红包: 'From a red packet in a live room',
  来自你的红包: 'From your red packets',
  来自你的合约账户: 'From your perps account',
  存入你的合约账户: 'Into your perps account',
  放进红包: 'Into a red packet',
  '本月上传已达 2 GB 上限,请过几天再试': "You've uploaded 2 GB this month. Try again in a few days",
  '你 24 小时内发送的消息过多,请稍后再发':
    "You've sent a lot of messages in the last 24 hours. Please try again later",
  '两台手机登录的不是同一个账号,请用同一个邮箱登录后再试':
    'These two phones use different accounts. Sign in with the same email on both, then try again.',
  请先用邮箱验证码确认是你本人: "Confirm it's you with an email code first",
  '你的钱包里还有资产,请先全部转出后再删除账号。':
    'You still have money in your wallets. Move it all out before you delete your account.',
  有人可能在冒用你的登录: 'Someone may be using your account',
  '有人用你的登录尝试了只有你本人才能做的操作,已被拒绝。如果不是你,请立即注销不认识的设备。':
    "Someone using your account tried something only you can approve. We blocked it. If this wasn't you, sign out any devices you don't know right away.",
  账户添加了新钱包: 'Your account has a new wallet',
  '「{wallet}」已添加到你的账户。如果不是你本人操作,请不要向它转入资产,并注销不认识的设备。':
    "“{wallet}” is now in your account. If this wasn't you, don't send anything to it, and sign out any devices you don't know.",
  '你的合约账户里还有钱,请先平仓并提取,再删除账号。':
    'You still have money in your perps account. Close your positions and withdraw it before you delete your account.',
  '还有钱正在转到你的钱包。请等它到账并转出后,再删除账号。':
    'Money is on its way to your wallet. Wait for it and move it out, then delete your account.',
  '充入你的 Gas 费包': 'Into your gas balance',
  恢复码已设置: 'Your recovery code is set',
  '恢复码加上你的邮箱就能找回钱包,请离线妥善保管。如果不是你本人设置的,请立即更换。':
    "Anyone with the code and your email can restore your wallets, so keep it safe offline. If you didn't set it yourself, replace it now.",
  '联系人数量已达上限,请先删除一些': 'You have too many contacts. Delete some first.',
}
