/**
 * Maps Chinese interface text to English for device prompts, camera and microphone requests,
 * wallet start-up errors and the fields of paired DApp requests. The Chinese sentence itself is
 * the key, so changing even a comma or a space in it makes a different key. The type accepts
 * arbitrary strings, so the compiler does not notice a mistyped key. {site} is plain text here and
 * has to keep the same spelling in key and value: with example.com filled in, the camera entry
 * reads "example.com wants to use your camera". Keys that name internals, such as the MPC worker
 * one, get English that tells the user to restart the app instead.
 */
export const platform: Record<string, string> = {
  // Device prompts
  请验证身份: 'Verify your identity',
  '确认操作,请验证指纹或人脸': 'Confirm with your fingerprint or face',
  浏览器中以此按钮代替指纹或面容: 'In a browser, this button replaces your fingerprint or face',
  验证: 'Verify',
  '请按系统提示完成通行密钥验证…': 'Follow the prompt to use your passkey…',
  '此浏览器不能直接分享,内容已复制,可粘贴发送。':
    "This browser can't share directly. We copied the text, so you can paste it anywhere.",
  // Where Android phones have no Face ID
  用屏幕锁确认: 'Confirm with screen lock',
  '已核对收款地址,未发现风险;签名需验证屏幕锁。':
    "Recipient checked, no risks found. You'll confirm with your screen lock.",
  '暂时无法核对收款地址,请自行确认无误;签名需验证屏幕锁。':
    "We couldn't check the recipient. Make sure the address is right. You'll confirm with your screen lock.",
  '确认后需验证屏幕锁。请看清来源 dApp 与上述内容,授权/签名可能转移你的资产。':
    "You'll confirm with your screen lock. Check the dApp and the details first: approvals and signatures can move your money.",
  '连接后,dApp 发起的每笔签名 / 交易都需你用屏幕锁确认。':
    "Once connected, you'll confirm every signature and transaction with your screen lock.",
  '查询并撤销 ERC20 代币授权(allowance)。撤销会发起一笔 approve(0) 交易,需用屏幕锁确认。':
    'See which apps can spend your tokens, and stop them. Revoking sends a small transaction that you confirm with your screen lock.',
  // Pages that want to see or hear the user
  '{site} 想使用你的相机': '{site} wants to use your camera',
  '{site} 想使用你的麦克风': '{site} wants to use your microphone',
  '{site} 想使用你的相机和麦克风': '{site} wants to use your camera and microphone',
  不允许: "Don't allow",
  允许: 'Allow',
  '你手机的「Android System WebView」版本太旧,无法创建钱包,也无法付款。请在应用商店更新「Android System WebView」和「Chrome」后重试。':
    'Android System WebView on your phone is too old for creating wallets and sending money. Update Android System WebView and Chrome in the app store, then try again.',
  // Key-worker pages
  '钱包服务还没准备好,请关闭后重新打开 App 再试。':
    "Your wallet isn't ready yet. Close the app, open it again and retry.",
  '钱包服务已重启,请重试': 'Your wallet restarted. Please try again',
  'MPC worker 未挂载': "Your wallet isn't ready. Restart the app and try again",
  私钥钱包内核未挂载: "Your private-key wallet isn't ready. Restart the app and try again",
  // Requests of paired DApps
  拒绝: 'Reject',
  链: 'Chain',
  消息签名: 'Message signature',
  授权: 'Approve',
  '交易签名(不广播)': 'Sign without sending',
  消息: 'Messages',
  类型: 'Type',
  是: 'Yes',
  代币: 'Token',
  授权额度: 'Allowance',
  说明: 'Note',
  '浏览器无法保存数据。请允许本站存储数据并留出空间,或换一个浏览器再试':
    "Your browser can't save data. Allow it for this site and free up some space, or try another browser.",
}
