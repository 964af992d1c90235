/**
 * Supplies the English wording for sign-in, key custody, backup and first-wallet screens, keyed by
 * the Chinese source text. The code is a plain object, so a lookup matches character for
 * character, and an edited key no longer finds its text. Two backup terms must stay apart: the
 * recovery code restores MPC wallets inside this app, while the recovery phrase or private key
 * restores a private-key wallet. Swapping them would send a user to the wrong backup. Some values
 * are sentence fragments whose leading or trailing space joins them to neighbouring text, as in
 * "By continuing you agree to ". "Tap Continue" quotes the label under 继续, so change both
 * together.
 */
export const account: Record<string, string> = {
  继续即表示你同意: 'By continuing you agree to ',
  '《服务条款》': 'Terms of Service',
  '《隐私政策》': 'Privacy Policy',
  '请在系统「设置」中录入': 'Please enroll in your system Settings: ',
  ',以便为转账加一道安全验证。': ' to add an extra security check for transfers.',
  助记词: 'Recovery phrase',
  私钥: 'Private key',
  私钥钱包: 'Private-key wallet',
  生物识别: 'Biometrics',
  账号: 'Account',
  钱包设置: 'Wallet Settings',
  '已备份:': 'Backed up: ',
  '用户{id}': 'User {id}',
  '检测到该私钥对应的地址,是你钱包【{w}】的 {cover} 地址。并入后本设备可签 {cover}。':
    'The address for this private key is the {cover} address of your wallet [{w}]. After merging, this device can sign {cover}.',

  // Signing in and custody
  未登录: "You're not signed in",
  '网络不可用,当前为只读状态,联网后才能转账和兑换。':
    "You're offline. You can send and swap once you're back online.",
  '本设备未持有该钱包的密钥分片,无法发起交易。请先恢复钱包。':
    "This wallet's key isn't on this phone, so you can't send from here. Restore the wallet first.",
  '本设备没有该链的私钥,无法在此转账或签名。请导入该钱包对应链的私钥或助记词后再操作。':
    "This phone doesn't have the private key for this chain, so you can't send or sign here. Import the wallet's private key or recovery phrase first.",
  '本设备还没有这个账号的通行密钥,无法在此完成需要身份验证的操作。请先用恢复码或在已有钱包的设备上扫码恢复,再回来操作。':
    "This phone doesn't have your passkey yet. Restore with your recovery code, or scan with a phone that has your wallet, then try again.",
  验证地址归属: 'Verify your addresses',
  '为保护你的资产安全,需要验证一次以确认这些钱包地址由你本人持有。点「继续」后用 Face ID / 指纹验证即可,仅此一次。':
    'To keep your money safe, confirm that these wallet addresses are yours. Tap Continue and use Face ID or your fingerprint. You only do this once.',
  继续: 'Continue',

  // Wallet-security notices
  此钱包在本机只能查看: 'You can only view this wallet here',
  '密钥不在这台手机上,可以收款,不能转账。':
    "Its keys aren't on this phone. You can receive, but not send.",
  '这个钱包的密钥不在这台手机上,可以查看、收款,但不能转账。用另一台能转账的手机扫码,或输入恢复码,即可在本机使用。':
    "This wallet's keys aren't on this phone. You can receive, but not send. To use it here, scan with a phone that can send, or enter your recovery code.",
  在本机启用: 'Use it here',
  在本机启用钱包: 'Use wallet on this phone',
  '用另一台能转账的手机扫码,或输入恢复码。':
    'Scan with a phone that can send, or enter your recovery code.',
  '用旧手机扫码(推荐)': 'Scan with old phone (recommended)',
  用旧手机扫码: 'Scan with old phone',
  输入恢复码: 'Enter Recovery Code',
  这台手机还不能完成这一步: "This phone can't do this yet",
  '你的钱包是在另一台手机上创建的。用旧手机扫码,或输入恢复码,就能在这台手机上使用。':
    'You created your wallet on another phone. Scan with that phone or enter your recovery code to use it here.',
  钱包未备份恢复码: 'Wallet not backed up',
  '{n} 个钱包未备份恢复码': '{n} wallets not backed up',
  '换手机或丢手机后,要靠恢复码找回钱包。生成后请抄在纸上保存,不要截图、不要发给任何人。':
    "If you change or lose your phone, you'll need your recovery code to get your wallet back. Write it down on paper. Don't take a screenshot or send it to anyone.",
  去备份: 'Back up',
  私钥钱包未抄写助记词: 'Recovery phrase not written down',
  '{w} 未抄写助记词': '{w}: write down the recovery phrase',
  '这是私钥钱包,助记词就是钱包本身,在任何钱包 App 里都能导入。请抄在纸上保存,丢失后没有人能帮你找回。':
    'The recovery phrase is your wallet, and it works in any wallet app. Write it down on paper. If you lose it, nobody can get it back for you.',
  去抄写: 'Write down',
  钱包安全: 'Wallet security',
  '{n} 项待处理': '{n} to do',
  '3 天后再提醒备份': 'Remind me in 3 days',
  '恢复码用于在本 App 里找回;助记词在任何钱包 App 都能导入。两者不能互相替代。':
    "The recovery code works in this app. The recovery phrase works in any wallet app. One can't replace the other.",
  '还有 {n} 个钱包要在旧手机上备份': '{n} wallet(s) still need a backup on your old phone',
  '以下钱包的密钥不在这台手机上,请在能用它转账的那台手机上打开 App,再点一次备份:':
    "These wallets' keys aren't on this phone. Open the app on the phone you can send from, and tap Back up there:",
  备份完成: 'Backup complete',
  备份没有完成: 'Backup Not Completed',

  // No wallet yet
  '创建你的 MPC 钱包': 'Create your MPC wallet',
  '邮箱注册,30 秒上手。私钥用 MPC 分片,任何单一方都无法独自动用资产。':
    'Sign up with your email and start in 30 seconds. Your private key is split up, so nobody can move your money alone.',
  'MPC 密钥分片': 'MPC key sharding',
  '私钥永远不在任何单一设备/服务器存在,即使云端被攻破也无法获取你的资产':
    "Your full private key is never in one place, so even someone who hacks our cloud can't reach your money",
  通行密钥二次确认: 'Passkey confirmation',
  '大额交易需指纹 / Face ID 验证,设备丢失不丢资产':
    "Large payments need your fingerprint or Face ID, so losing your phone doesn't mean losing your money",
  邮箱即账户: 'Your email is your account',
  '无需记忆 12 词助记词,丢了手机也能用邮箱加恢复码找回':
    'No 12 words to remember. If you lose your phone, get your wallet back with your email and recovery code',
  链上自托管: 'On-chain self-custody',
  '资产始终在你的链上地址,Vexley 看不见、动不了你的钱':
    "Your money stays at your own addresses. Vexley can't see or move it",
  立即创建钱包: 'Create wallet now',
  创建新钱包: 'Create new wallet',
  '已有钱包?登录打开': 'Have a wallet? Log in',
  '邮箱 OTP + 通行密钥,跨设备登录恢复': 'Sign in on any phone with an email code and your passkey',
  你已退出登录: "You've been signed out",
  '这台设备的登录已被注销。钱包密钥仍在本机,重新登录后即可使用。':
    'Your wallet keys are still on this phone. Sign in again to use them.',
  '它用于在新设备上找回你名下的全部 MPC 钱包;私钥钱包只能用助记词或私钥找回。':
    'Use it to get all your MPC wallets back on a new phone. For private-key wallets, you need their recovery phrase or key.',
  '这个钱包的私钥不在这台手机上,可以查看、收款,但不能转账。导入它的助记词或私钥,即可在本机使用。':
    "This wallet's key isn't on this phone. You can receive, but not send. To use it here, import its recovery phrase or private key.",
  '所有 MPC 钱包都可以用你之前保存的那串恢复码找回。':
    'You can restore all your MPC wallets with the recovery code you saved.',
  '如果手机丢了,而你没有这个恢复码,谁也找不回你的钱。':
    "If you lose this phone and don't have the code, nobody can get your money back.",
  '没抄下来?稍后可以在「设置 - 备份恢复码」里换一个新的。':
    "Didn't write it down? You can get a new one in Settings > Back Up Recovery Code.",
  '退出后,这台手机上的钱包密钥会保留。重新登录用邮箱验证码即可,转账时需要验证面容/指纹。换手机时,MPC 钱包用恢复码找回,私钥钱包用助记词或私钥找回。':
    'Your wallet keys stay on this phone. You can sign in again with an email code, and confirm payments with your face or fingerprint. On a new phone, restore MPC wallets with your recovery code, and private-key wallets with their recovery phrase or key.',
  '恢复码抄好了吗?': 'Did you write down your recovery code?',
  '你的钱包里有钱了。手机丢失后,只有恢复码能找回它。没抄下来的话,请现在换一个新的。':
    "You have real money in your wallet now. If you lose this phone, only your recovery code can get it back. Didn't write it down? Get a new one now.",
  已抄好: 'Yes, I have it',
  我没有恢复码: "I don't have a recovery code",
  '我们会给你新的恢复码和新的钱包。请先用邮箱验证码确认是你本人。':
    "We'll give you a new recovery code and a new wallet. First, we'll email you a code to check it's you.",
  '除非你找到旧手机,否则 {wallets} 里的资产就找不回来了。':
    'What is in {wallets} is lost unless you find your old phone.',
}
