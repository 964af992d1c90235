import type { TranslationTable } from '../../i18n'

export const platform: TranslationTable = {
  // Device prompts
  请验证身份: 'Verify your identity',
  '确认操作,请验证指纹或人脸': 'Confirm with your fingerprint or face',
  浏览器中以此按钮代替指纹或面容:
    'In a browser, this button stands in for your fingerprint or face',
  验证: 'Verify',
  '请按系统提示完成通行密钥验证…': 'Follow the system prompt to verify your passkey…',
  '此浏览器不能直接分享,内容已复制,可粘贴发送。':
    'This browser cannot share directly. The text is copied; paste it where you want to send it.',
  // Key-worker pages
  '钱包服务还没准备好,请关闭后重新打开 App 再试。':
    "The wallet service isn't ready yet. Close the app, open it again and retry.",
  '钱包服务已重启,请重试': 'The wallet service restarted, please try again',
  'MPC worker 未挂载': 'The wallet service is not running',
  私钥钱包内核未挂载: 'The private-key wallet service is not running',
  // Requests of paired DApps
  '确认 WalletConnect 请求': 'Confirm WalletConnect request',
  '请确认来源 dApp 与上述内容可信。确认后将用你的钱包签名/广播,资产可能被转移。':
    'Make sure that you trust this dApp and the details above. Once you confirm, your wallet signs or broadcasts the request, and assets may be moved.',
  拒绝: 'Reject',
  链: 'Chain',
  请求类型: 'Request type',
  消息签名: 'Message signature',
  授权: 'Approve',
  发送交易: 'Send transaction',
  '交易签名(不广播)': 'Sign transaction (no broadcast)',
  消息: 'Messages',
  类型: 'Type',
  'Permit2 授权': 'Permit2 approval',
  是: 'Yes',
  代币: 'Token',
  '授权给 (spender)': 'Approved for (spender)',
  额度: 'Allowance',
  '合约 / 收款': 'Contract / recipient',
  '金额 (wei)': 'Amount (wei)',
  转账给: 'Transfer to',
  '数量 (raw)': 'Amount (raw)',
  授权额度: 'Allowance',
  '无限额度(高危)': 'Unlimited (high risk)',
  调用: 'Call',
  '合约调用 ': 'Contract call ',
  说明: 'Note',
  '仅签名,不广播': 'Sign only, no broadcast',
}
