import type { TranslationTable } from '../../i18n'

export const service: TranslationTable = {
  '红包已过期。': 'This red packet has expired.',
  任务未配置目标群: 'This task has no target group set up',
  'Jupiter quote 失败': "Couldn't get a quote",
  'GoPlus 不支持该链': "Security check isn't available on this chain",
  '缺少 walletId': 'Missing wallet ID.',
  'keyshare 不存在': 'Key share not found.',
  '名称需 1-40 字符': 'The name must be 1–40 characters.',
  '未检测到转发。转发指定推文后(用你填写的 X 账号)再点验证。':
    'No repost found. Repost the post with the X account you entered, then tap Verify.',
  请求参数有误: 'Something in this request is wrong.',
  请求被拒绝: 'This request was refused.',
  接口不存在: 'This address does not exist.',
  图片不存在: 'There is no such picture.',
  '登录已失效,请重新登录': 'You have been signed out. Please sign in again.',
  请输入有效的邮箱地址: 'Enter a valid email address.',
  验证码错误或已过期: 'The code is wrong or has expired.',
  '验证已过期,请重新获取验证码': 'Your verification has expired. Request a new code.',
  该邮箱还没有账户: 'There is no account for this email address yet.',
  设备不存在或已注销: 'This device is already signed out.',
  不支持的网络: 'This network is not supported.',
  钱包不存在: 'This wallet does not exist.',
  请填写地址: 'Enter an address.',
  联系人不存在: 'This contact no longer exists.',
  代付记录不存在: 'There is no such sponsored fee.',
  合约地址格式不对: "This doesn't look like a contract address.",
  '欢迎使用 Zelvian': 'Welcome to Zelvian',
  '每个新钱包都会在各条链上收到少量资金,可以马上试试收款和转账。':
    'Every new wallet gets a little money on each chain, so you can try receiving and sending right away.',
  账户有新的登录: 'New sign-in to your account',
  有人试图窃取钱包密钥: 'Somebody tried to steal wallet keys',
  '有设备用「{wallet}」的密钥发来了伪造的签名数据,没有签名。请注销不认识的设备,并尽快把资产转到新钱包。':
    'A device with the keys of "{wallet}" sent forged signing data. Nothing was signed. Sign out the devices you don\'t know, and move the money to a new wallet soon.',
  账户有了新的恢复码: 'Your account has a new recovery code',
  '新的恢复码加上你的邮箱就能找回钱包。如果不是你本人操作,请立即更换恢复码,并注销不认识的设备。':
    "The new code and your email are enough to restore your wallets. If this wasn't you, replace the recovery code now and sign out the devices you don't know.",
  '你的账户刚刚在 {device} 上登录。如果不是你本人,请立即注销该设备。':
    "Your account was just signed in on {device}. If this wasn't you, sign that device out now.",
  '收到 {amount} {symbol}': 'Received {amount} {symbol}',
  '来自 {from}': 'From {from}',
  '已转出 {amount} {symbol}': 'Sent {amount} {symbol}',
  '转账失败:{amount} {symbol}': 'Transfer failed: {amount} {symbol}',
  '发往 {to}': 'To {to}',
}
