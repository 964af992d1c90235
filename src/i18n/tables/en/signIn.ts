/** Signing in and up, the recovery code, restoring on another device, the app lock. */
export const signIn: Record<string, string> = {
  '登录 / 注册': 'Sign in / Sign up',
  添加钱包: 'Add Wallet',
  创建钱包: 'Create wallet',
  '欢迎来到 Vexley': 'Welcome to Vexley',
  '一个非托管钱包,多链收发与交易。': 'Your own wallet to send, receive and trade on many chains.',
  多链加密货币交易与兑换: 'Trade and swap crypto on many chains',
  'MPC 非托管,你的资产只属于你': 'Your money belongs to you alone',
  '实时行情,一站掌握': 'Live markets, all in one place',
  邮箱: 'Email',
  邮箱格式不正确: "This email address doesn't look right",
  发送验证码: 'Send code',
  '邮箱即账户,无需助记词。已有账号也用此入口登录。':
    "Your email is your account, so there's no recovery phrase to remember. Already signed up? Sign in here too.",
  继续即表示你同意: 'By continuing you agree to ',
  '《服务条款》': 'Terms of Service',
  和: ' and ',
  '《隐私政策》': 'Privacy Policy',
  '正在登录…': 'Signing in…',
  '这个恢复码找不回:{wallets}。请试试你的其他恢复码。':
    "This code can't restore {wallets}. Try your other recovery codes.",
  '我有恢复码,用它找回钱包': 'I have a recovery code',
  邮箱验证码: 'Email code',
  '验证码已发送到 {email},10 分钟内有效': 'We sent a code to {email}. It works for 10 minutes',
  '6 位验证码': '6-digit code',
  粘贴: 'Paste',
  '剪贴板里没有 6 位验证码': "We can't find a 6-digit code on your clipboard",
  验证并继续: 'Verify and continue',
  '{n} 秒后可重新发送': 'Resend in {n} s',
  重新发送: 'Resend',
  '验证码已重新发送,请查收邮箱': 'We sent a new code. Check your email',
  返回上一步: 'Back',
  发送失败: "Couldn't send",
  '输错次数过多,请重新获取验证码': 'Too many wrong codes. Request a new one.',
  '验证码无效或已过期,请重试。': 'This code is wrong or has expired. Please try again.',
  失败: 'Failed',

  正在创建你的钱包: 'Creating your wallet',
  '通常需要 10–20 秒,请不要退出应用': 'This usually takes 10–20 seconds. Please keep the app open',
  通行密钥验证: 'Passkey check',
  'Face ID / 系统通行密钥 · 云端同步': 'Face ID / system passkey · synced to the cloud',
  '指纹 / 人脸 · 此设备专用': 'Fingerprint / face · this device only',
  '指纹 / 人脸 · 应用内安全存储 · 此设备专用':
    'Fingerprint / face · stored securely in the app · this device only',
  生成链上身份: 'Creating your addresses',
  '为你生成多链地址(MPC 协议)': 'Addresses on many networks',
  钱包就绪: 'Wallet ready',
  '加密备份 + 本地存储完成': 'Encrypted and saved',
  'DKLS23 MPC,完整私钥从未在任何地方存在过':
    'Your key is split from the start, so nobody ever has all of it',
  为账户添加一个新钱包: 'Add a new wallet to your account',
  '将生成一组独立的多链地址(EVM / BTC / SOL / TRX 等)。私钥用 MPC 分片,完整私钥从不组装,需一次通行密钥(Face ID)确认。':
    'You get new addresses on many networks (EVM / BTC / SOL / TRX and more). Your key is split, so nobody ever has all of it. Confirm once with your passkey (Face ID).',
  创建未完成: 'Wallet not created',
  '出错了,请重试': 'Something went wrong. Please try again',
  创建失败: "Couldn't create the wallet",
  '网络不稳导致钱包内核加载失败,请检查网络后重试。':
    "Your wallet couldn't load. Check your connection and try again.",
  需要先恢复钱包: 'Restore your wallet first',
  去恢复: 'Restore',

  请抄写你的恢复码: 'Write down your recovery code',
  '已复制,60 秒后自动清除': "Copied. We'll clear it in 60 seconds",
  '恢复码加上你的邮箱就能接管这个钱包,务必抄在纸上离线保管,不要截图或存到联网的地方。':
    "Anyone with this code and your email can take over your wallet. Write it on paper and keep it offline. Don't take a screenshot or store it online.",
  我知道了: 'Got it',
  我已离线安全地抄写了恢复码: "I've written it down and keep it offline",
  下一步: 'Next',
  核对恢复码: 'Check your recovery code',
  '请输入第 {a} 组和第 {b} 组': 'Enter group {a} and group {b}',
  '第 {n} 组': 'Group {n}',
  '不对,请对照抄写的恢复码再输一次': 'Not quite. Compare with what you wrote and try again',
  返回查看: 'Show the code again',

  恢复码找回: 'Recover with Code',
  验证邮箱: 'Verify your email',
  '只能为当前登录账户找回钱包;要找回其他账户,请先退出登录。':
    "You can only restore the account you're signed in to. To restore another one, sign out first.",
  '输入你注册钱包时使用的邮箱,我们会发一条验证码。':
    "Enter the email you signed up with, and we'll send you a code.",
  输入恢复码: 'Enter Recovery Code',
  '请输入你创建钱包时离线保存的恢复码。恢复码正确后,密钥分片将写入本机,你可以重新登录使用钱包。':
    'Enter the recovery code you wrote down when you created your wallet. Then you can use it on this phone.',
  '· 恢复码的用处:在新手机上找回你的钱包。验证邮箱 + 输入这串恢复码,系统就把你的密钥分片写回这台手机,钱包随即恢复可用。':
    "· What it's for: getting your wallet back on a new phone. Verify your email and enter the code.",
  找回钱包: 'Restore wallet',
  '正在将密钥写入本机安全区,请保持 Face ID / 指纹验证…':
    'Saving your key on this phone. Keep Face ID / your fingerprint ready…',
  密钥已恢复: 'Your wallet is back',
  '密钥分片已写入本机硬件安全区,钱包已在本设备启用,现在即可使用。':
    'You can use it on this phone right away.',
  找回失败: "Couldn't restore",
  '恢复邮箱与当前登录账户不一致,请先退出登录再找回其他账户。':
    'This email belongs to another account. Sign out first to restore it.',
  未找到可恢复的钱包: "We can't find a wallet to restore",
  '这个恢复码找不回你现有的钱包,请用你以前的恢复码重试。':
    "This code can't restore your current wallets. Try an earlier one.",

  '解锁 Zelvian': 'Unlock Zelvian',
  '已开启应用锁,验证后继续使用': 'App lock is on. Unlock to continue',
  解锁: 'Unlock',
  '验证中…': 'Verifying…',
  '怎么称呼你?': 'What should people call you?',
  '现在别人看到的是 @{handle}': 'For now, people see @{handle}',
  你的名字: 'Your name',

  // Where a link leads in
  '{name} 邀请你使用 Zelvian': '{name} invites you to Zelvian',
  '{name} 正在直播': '{name} is live',
}
