/** The settings hub, wallet settings, signed-in devices, the backup with a recovery code. */
export const settings: Record<string, string> = {
  登录: 'Sign in',
  '邮箱登录,创建或找回钱包': 'Use your email to create or restore a wallet',
  '账户 #{id}': 'Account #{id}',
  '1 个钱包': '1 wallet',
  '{n} 个钱包': '{n} wallets',

  资产与钱包: 'Assets & Wallets',
  钱包管理: 'Manage Wallets',
  '连接 dApp(WalletConnect)': 'Connect dApp (WalletConnect)',

  'MPC 非托管架构': 'MPC architecture',
  非托管: 'Self-custody',
  '你的私钥被拆成多个分片,从不以完整形态出现在任何一处。':
    'Your private key is split into shares. The whole key is never in one place.',
  本机安全区: "This device's secure storage",
  服务端分片: 'Server share',
  'Zelvian 服务器': 'Zelvian server',
  云端恢复片: 'Cloud recovery share',
  端到端加密备份: 'End-to-end encrypted backup',
  '任意 2 片协作即可签名,单独一片无法动用资产。':
    "Any 2 shares can sign together. One share alone can't move your money.",
  '每一笔转账都需 Face ID / 生物识别验证。':
    'You confirm every payment with Face ID or another biometric check.',
  '完整私钥永不组装,服务端无法单独动用你的资产。':
    "Nobody ever has the whole key, so our server can't move your money alone.",

  交易验证: 'Transaction Verification',
  '未开启 · 当前为只读登录': 'Off · View only',
  已开启: 'Enabled',
  '设备未录入,去系统设置开启': "Not set up on this phone. Turn it on in your phone's settings",
  面容识别: 'Face Unlock',
  指纹识别: 'Fingerprint',
  '开启 {method}': 'Turn on {method}',
  '已启用通行密钥,转账将用 {method} 验证。':
    "Your passkey is on. You'll confirm payments with {method}.",
  需要恢复钱包: 'Restore your wallet first',
  '本机未设置通行密钥,请先通过「恢复码找回」在本机恢复钱包。':
    'This phone has no passkey yet. Restore your wallet here with Recover with Code first.',
  备份恢复码: 'Back Up Recovery Code',
  '{n} 个钱包待备份': 'Wallets to back up: {n}',
  '多设备恢复(扫码)': 'Restore from Another Device (Scan)',

  偏好: 'Preferences',
  货币单位: 'Currency',
  '当前余额统一按美元(USD)计价,暂不支持切换其他货币。':
    "We show balances in US dollars (USD). You can't choose another currency yet.",
  应用锁: 'App lock',
  '打开 App 或离开超过 1 分钟后回来时,需要面容/指纹或锁屏密码验证':
    'Asks for your face, fingerprint or passcode when you open the app or come back after more than 1 minute',
  开启应用锁: 'Turn on app lock',
  关闭应用锁: 'Turn off app lock',
  无法开启应用锁: "Can't turn on app lock",
  '请先在手机系统设置里开启锁屏密码或面容/指纹,再回来开启。':
    "Set a passcode, face or fingerprint in your phone's settings first, then come back.",
  '到账等钱包通知始终推送,社交和直播可分别关闭':
    'Wallet alerts are always on. You can turn off social and live ones',
  语言: 'Language',

  关于与帮助: 'About & Help',
  检查更新: 'Check for Updates',
  '检查中…': 'Checking…',
  检查失败: "Couldn't check",
  '无法连接到服务器，请稍后重试。': "We can't connect right now. Please try again later.",
  已是最新版本: 'Up to date',
  '当前已是最新版本，无需更新。': 'You have the latest version.',
  安全架构说明: 'Security Architecture',
  产品介绍: 'About Zelvian',
  联系我们: 'Contact Us',
  反馈: 'Feedback',
  举报与投诉: 'Reports & Complaints',
  '我们会在 24 小时内处理': "We'll review within 24 hours",
  举报: 'Report',
  隐私政策: 'Privacy Policy',
  服务条款: 'Terms of Service',

  退出登录: 'Log Out',
  退出: 'Log out',
  删除账号: 'Delete Account',
  请先转出资产: 'Move your money out first',
  '暂时无法确认你的资产余额,请检查网络后重试。':
    "We can't check your balances right now. Check your connection and try again.",
  永久删除: 'Delete forever',
  删除失败: "Couldn't delete the account",
  删除成功: 'Account deleted',
  '你的账号已删除。': "We've deleted your account.",
  好的: 'OK',

  // One wallet
  'MPC 钱包': 'MPC wallet',
  '查看/导出私钥,可导入 MetaMask、Phantom 等':
    'View or export private keys, for MetaMask, Phantom and others',
  '这些私钥钱包的密钥只在别的手机上:{wallets}。请先在那台手机上抄好助记词或私钥,再删除账号。':
    'The keys for these private-key wallets are only on another phone: {wallets}. Write down their recovery phrases or keys there before you delete your account.',
  '已抄好,继续': 'Done, continue',
  '查看/导出私钥,可导入 MetaMask、TronLink 等':
    'View or export private keys, for MetaMask, TronLink and others',
  '首次备份:离线抄写助记词': 'First backup: write the phrase down offline',
  重命名钱包: 'Rename wallet',
  输入新的钱包名称: 'New wallet name',
  保存: 'Save',
  改名失败: "Couldn't rename the wallet",

  // Devices and the security model
  登记设备: 'Registered Devices',
  '这些是已登录你账号的设备。发现陌生设备可随时注销,注销后该设备需重新登录。':
    "These devices are signed in to your account. Don't recognize one? Sign it out.",
  设备: 'Device',
  本机: 'This device',
  注销: 'Sign out',
  注销设备: 'Sign out device',
  注销其他所有设备: 'Sign out all other devices',
  注销后该设备需重新登录: "You'll need to sign in again on that device",
  暂无已登记设备: 'No registered devices',
  'MPC 2/3 非托管': 'MPC 2/3 self-custody',
  'MPC 2/3(DKLS23 / FROST / MuSig2),私钥拆成 3 片:本机硬件安全区(Keychain)、服务端、云端恢复片,任意 2 片即可签名。转账需 Face ID 验证,完整私钥从不组装,服务端无法单独动用你的资产。':
    "MPC 2/3 (DKLS23 / FROST / MuSig2) splits your private key into 3 shares: one in this device's secure hardware (Keychain), one on our server and one for recovery in the cloud. Any 2 can sign. You confirm payments with Face ID. Nobody ever has the whole key, and our server can't move your money alone.",
  跨设备恢复: 'Restoring on another device',
  最终控制权在你手上: 'You stay in control',

  // The recovery code
  '请先创建钱包,再备份恢复码。': 'Create a wallet first, then back up your recovery code.',
  什么是恢复码: 'What is a recovery code?',
  '恢复码加上你的邮箱就能接管这个钱包,务必离线保管。':
    'Anyone with this code and your email can take over your wallet. Keep it offline.',
  '采用非对称加密,服务端只持有公钥,无法自行恢复你的分片。':
    "Only the code opens your backup. We can't restore your wallets without it.",
  '你已设置过恢复码。恢复码只显示这一次,无法再次查看;之后只能在这里重新生成新的恢复码,旧码随即失效。如果你已妥善离线保存,无需再操作。':
    "You already have a recovery code. We only show it once. Lost it? You can get a new one here, and the old one stops working. If you keep yours safe offline, there's nothing to do.",
  '你已设置过恢复码。恢复码只显示一次,无法再次查看。':
    'You already have a recovery code. We only show it once.',
  '请保留旧恢复码:只有它能找回 {wallets}。新恢复码用于其他所有钱包,包括以后新建的。':
    'Keep your old recovery code. You need it to restore {wallets}. The new one is for all your other wallets, including ones you create later.',
  更换恢复码: 'Replace Recovery Code',
  '更换需邮箱验证;更换后旧恢复码立即失效,只有新码能找回钱包。':
    "You'll need an email code. Your old recovery code stops working right away, and only the new one can restore your wallets.",
  '更换后,你之前备份的恢复码将立即失效,只有新生成的恢复码能找回钱包。需要先验证你的邮箱。确定继续吗?':
    "Your old recovery code stops working right away, and only the new one can restore your wallets. We'll verify your email first. Continue?",
  生成恢复码: 'Generate Recovery Code',
  '当前账号缺少邮箱信息,无法验证。': "Your account has no email address, so we can't verify you.",
  生成失败: "Couldn't create a recovery code",
  更换失败: "Couldn't replace the code",
  验证邮箱以生成恢复码: 'Verify your email to get a recovery code',
  '我们已向你的账号邮箱发送了验证码。验证通过后会生成恢复码并备份你的全部钱包。':
    'We emailed you a code. Enter it to get your recovery code and back up all your wallets.',
  验证并生成: 'Verify and generate',
  验证邮箱以更换恢复码: 'Verify your email to replace the code',
  '我们已向你的账号邮箱发送了验证码。输入验证码后,将把全部钱包重新备份到新的恢复码,并使旧码失效。':
    'We emailed you a code. Enter it to back up all your wallets with a new recovery code. The old one then stops working.',
  验证并更换: 'Verify and replace',
  请输入验证码: 'Enter the code',
  '网络中断,正在等待服务确认新的恢复码是否生效。请不要关闭 App。':
    "Connection lost. We're checking if your new recovery code is on. Please keep the app open.",
  你的恢复码: 'Your recovery code',
  完成备份: 'Finish backup',
  '这些钱包的助记词还没有抄下,密钥会随账号从这台手机上删除:{wallets}。请先抄好助记词。':
    "You haven't written down the recovery phrase for {wallets}. The keys leave this phone with your account, so write it down first.",
  有钱包会永久失去: "You'd lose wallets for good",
  恢复码已启用: 'Recovery code is on',
  '换设备时,用邮箱验证加这串恢复码即可找回钱包。请妥善离线保管。':
    'On a new phone, restore your wallets with an email code and this recovery code. Keep it safe offline.',
  '已为 N 个钱包启用恢复': 'Recovery enabled for N wallet(s)',
  '另有 M 个钱包因本设备无密钥未覆盖,请在持有这些钱包的设备上再次备份恢复码。':
    "M more wallet(s) aren't included, because their keys are on another device. Back up your recovery code there too.",
  你已设置过恢复码: 'You already have a recovery code',
  '这个账号已经有恢复码了。如需换一个新的,请点「更换恢复码」。':
    'This account already has a recovery code. To get a new one, tap Replace Recovery Code.',
  备份失败: 'Backup failed',

  // Joined into one message: what happened, why, what to do
  无法备份: "Couldn't back up",
  '没有钱包被成功备份。': "We couldn't back up any wallets. ",
  '本设备只能查看这些钱包、未持有可签名的密钥分片。':
    "You can only view these wallets on this phone, because their keys aren't here",
  未知原因: 'Unknown reason',
  '请在能正常发起转账(签名)的那台设备上,重新进行备份。':
    '. Back up again on the device you can send from.',
  '你的钱包还有约 {usd}。请先把全部资产转出后再删除账号:删除后,MPC 钱包要用恢复码才能找回,而且只有 30 天。':
    'You still have about {usd} in your wallets. Move everything out before you delete your account. After that, you can only restore MPC wallets with your recovery code, and only for 30 days.',
  '删除后,MPC 钱包在 30 天内还能用邮箱加恢复码找回,之后永久失效;私钥钱包只能用助记词或私钥找回。登录凭证和个人数据会立即清除,且无法恢复。':
    "You can restore MPC wallets with your email and recovery code for 30 days. After that, they're gone for good. For private-key wallets, you need their recovery phrase or key. We delete your sign-ins and personal data right away, and you can't get them back.",
  确认是你本人: "Confirm it's you",

  // What an account still holds
  去转出: 'Send',
  '你的合约账户里还有约 {usd}。请先平仓并提取,再删除账号。':
    'You still have about {usd} in your perps account. Close your positions and withdraw it before you delete your account.',
  链接红包: 'Red packet links',
  '你的链接红包里还有约 {usd}。红包结束后,剩余的钱会自动退回钱包,转出后再删除账号。':
    'You still have about {usd} in red packet links. When they end, the rest goes back to your wallet. Move it out, then delete your account.',
  正在到账: 'On its way',
  '约 {usd} 正在转到你的钱包。请等它到账并转出后,再删除账号。':
    'About {usd} is on its way to your wallet. Wait for it and move it out, then delete your account.',
  '这些钱会随账号永久失去:{sums}。Gas 费包只能用来付网络费,不能提取。':
    "You'll lose this money with your account: {sums}. You can only use a gas balance for network fees, not withdraw it.",
  账号里还有钱: 'You still have money in your account',
  放弃并继续: 'Continue anyway',
}
