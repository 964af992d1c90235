import type { TranslationTable } from '../../i18n'

export const workers: TranslationTable = {
  // Keys and accounts
  不支持签名这种内容: "This content can't be signed",
  '二维码已失效,请重新生成': 'This QR code is no longer valid. Please create a new one.',
  '二维码已过期,请重新生成': 'This QR code has expired. Please create a new one.',
  '地址验证已过期,请重试': 'The address check has expired. Please try again.',
  '密钥已经发送过,请重新生成二维码': 'The keys were already sent. Please create a new QR code.',
  恢复码不正确: 'The recovery code is incorrect',
  找不到这个钱包: 'Wallet not found',
  '有钱包的密钥不在这台手机上,请在持有全部钱包的手机上更换恢复码':
    'The keys of some wallets are not on this phone. Replace the recovery code on a phone that has all of them.',
  没有可保存的地址: 'There is no address to save',
  '确认操作,请验证指纹或人脸': 'Confirm with your fingerprint or face',
  '等待太久,已停止签名,请重试': 'This took too long, so nothing was signed. Please try again.',
  '签名已中断,请重试': 'Signing was interrupted. Please try again.',
  '签名未完成,请重试': "Signing didn't finish. Please try again.",
  '请在 App 内打开': 'Please open this in the app',
  请输入钱包名称: 'Enter a wallet name',
  '还有钱包没有备份到新的恢复码,旧码继续有效':
    'Some wallets are not backed up under the new recovery code yet. The old code stays valid.',
  这个账号已经有另一个恢复码: 'This account already has another recovery code',
  这个账号还没有恢复码: 'This account has no recovery code yet',
  这个钱包不由服务共同签名: "The service doesn't co-sign for this wallet",
  这个钱包不能加入私钥: "Private keys can't be added to this wallet",
  这个钱包还没有恢复码: 'This wallet has no recovery code yet',
  这台手机上没有可发送的钱包密钥: 'This phone has no wallet keys to send',
  '连不上服务,请检查网络后重试': "Can't reach the service. Check your connection and try again.",
  '通行密钥无效,请重试': 'The passkey is not valid. Please try again.',
  '通行密钥验证失败,请重试': 'Passkey verification failed. Please try again.',
  '钱包创建已中断,请重试': 'Creating the wallet was interrupted. Please try again.',
  '钱包备份无效,请重试': 'The wallet backup is not valid. Please try again.',

  // Transactions
}
