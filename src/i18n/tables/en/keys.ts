/** Private-key wallets, phrase backup, showing keys, and moving keys to another device. */
export const keys: Record<string, string> = {
  '使用私钥钱包(助记词 / 导入私钥)': 'Use a recovery phrase or private key',
  新建助记词钱包: 'New wallet with a recovery phrase',
  '生成一组新助记词,派生 EVM / TRX / SOL / BTC 地址':
    'You get a new phrase with EVM, TRX, SOL and BTC addresses',
  导入已有钱包: 'Import a wallet',
  用助记词或单个私钥导入: 'With a recovery phrase or a private key',

  导入钱包: 'Import wallet',
  导入: 'Import',
  'EVM / TRX / BTC': 'EVM / TRX / BTC',
  Solana: 'Solana',
  私钥类型: 'Key type',
  '一个 secp256k1 私钥可同时得到 EVM、TRX、BTC 地址。':
    'One key gives you EVM, TRX and BTC addresses.',
  'Solana 使用 ed25519,私钥仅对应 SOL 地址。': 'This key only gives you a SOL address.',
  '输入 12 或 24 个助记词,用空格分隔': 'Enter your 12 or 24 words, separated by spaces',
  '输入 Base58 私钥': 'Enter your private key (Base58)',
  '输入 0x 开头的十六进制私钥': 'Enter your private key (starts with 0x)',
  '私钥 / 助记词只在本机处理并加密保存,绝不会上传服务器。请确认周围环境安全。':
    'We encrypt your key or phrase on this phone and never upload it. Make sure nobody is watching.',
  需要先登录: 'Please sign in first',
  '助记词无效,请检查后重试(通常为 12 或 24 个英文单词)。':
    "This recovery phrase isn't valid. It usually has 12 or 24 English words. Check it and try again.",
  '私钥格式无效,请检查后重试。': "This private key isn't valid. Check it and try again.",

  正在创建钱包: 'Creating wallet',
  正在导入钱包: 'Importing wallet',
  生成多链地址: 'Create addresses on many chains',
  '查询链上余额(SOL / BTC)': 'Check balances (SOL / BTC)',
  注册并保存钱包: 'Register and save the wallet',
  '已生成 {n} 条链地址': '{n} addresses created',

  选择要导入的地址: 'Choose addresses to import',
  '已自动勾选有资产的地址。比特币可有多种地址类型、Solana 有多种派生方式,请核对与你原钱包一致。':
    "We've selected the addresses you've used. Bitcoin and Solana have several address types, so make sure they match your old wallet.",
  传统地址: 'Legacy',
  兼容隔离见证: 'Nested SegWit',
  原生隔离见证: 'Native SegWit',
  有余额: 'Has balance',
  '{n} 种代币': '{n} token(s)',
  用过: 'Used',
  总会导入: 'Always imported',
  导入所选地址: 'Import selected addresses',

  '并入已有钱包?': 'Merge into your wallet?',
  并入: 'Merge into',
  '{chain} · 只能收款': '{chain} · receive only',
  '收到的钱要等密钥到了这台手机才能转出。这里也无法核对收款地址:收大额之前,请在有密钥的手机上核对一遍。':
    'You can receive here, but not send until the keys are on this phone. Expecting a large amount? Check the address on a phone that has the keys.',
  '如果平台停止服务,MPC 钱包在 Solana 和 Sui 上的资产就转不出来了。大额请存到私钥钱包。':
    "If our service ever shuts down, you can't move what your MPC wallets hold on Solana and Sui. Keep large amounts in a private-key wallet.",
  '检测到该私钥对应的地址,是你钱包【{w}】的 {cover} 地址。并入后本设备可签 {cover};其余链({rest})在本设备仍为只读,需再导入对应私钥或助记词。':
    'The address for this private key is the {cover} address of your wallet [{w}]. After merging, this device can sign {cover}. You can only view the other chains ({rest}) until you import their private key or recovery phrase.',
  作为独立钱包导入: 'Import as a separate wallet',

  助记词还没有备份: "You haven't backed up your recovery phrase",
  '钱包已创建,但助记词还没有备份。现在关闭的话,之后可以在「钱包管理」里继续备份;备份完成前建议不要存入资产。':
    "Your wallet is ready, but you haven't backed up its recovery phrase. You can do it later in Manage Wallets. Until then, it's best not to add any money.",
  继续备份: 'Back up now',
  稍后备份: 'Later',

  备份助记词: 'Back up recovery phrase',
  无法备份助记词: "Couldn't back up the recovery phrase",
  '该钱包由单个私钥导入,没有助记词可备份。请妥善保管你导入时的私钥。':
    "You imported this wallet with a single private key, so there's no recovery phrase to back up. Keep that private key safe.",
  '导出失败,请重试。': "Couldn't export. Please try again.",
  备份你的助记词: 'Back up your recovery phrase',
  '助记词是恢复钱包的唯一凭证,请离线抄写在纸上妥善保管。':
    'Only your recovery phrase can restore this wallet. Write it on paper and keep it offline.',
  '一旦丢失或泄露,资产将永久损失,任何人都无法帮你找回。':
    'If you lose it or someone else sees it, you could lose everything, and nobody can get it back.',
  '切勿截图或录屏,勿发送、勿告诉任何人。':
    "Don't take a screenshot or recording, and don't share it with anyone.",
  '确认周围无人偷窥后再显示助记词。': 'Make sure nobody is watching first.',
  '我已知晓风险,显示助记词': 'I understand, show the phrase',
  '我已抄好,下一步验证': "I've written it down, continue",
  验证你的备份: 'Check your backup',
  '请按你抄写的助记词,选出下列编号位置对应的单词。':
    'Choose the right word for each position from the phrase you wrote down.',
  '选择有误,请对照你抄写的助记词重试。':
    'Not quite. Compare with the phrase you wrote down and try again.',
  返回重新查看助记词: 'Show the phrase again',

  安全与备份: 'Security & Backup',
  '在这里查看你的助记词和私钥。请在无人偷窥的环境下操作。':
    'Find your recovery phrase and private keys here. Make sure nobody is watching.',
  '在这里查看/导出各链私钥。请在无人偷窥的环境下操作。':
    'Find the private key for each chain here. Make sure nobody is watching.',
  查看助记词: 'View Recovery Phrase',
  '恢复整个钱包的唯一凭证,请离线抄写保存':
    'The only way to restore the whole wallet. Write it down and keep it offline',
  '密钥不会自动同步到别的手机。请立即备份恢复码;否则一旦更换或丢失手机,将无法找回钱包资产。':
    "We don't copy your keys to other phones. Back up your recovery code now. If you lose or change your phone, nothing else can restore your wallet.",
  有钱包留在旧恢复码下: 'Some wallets still need your old code',
  '只有你的恢复码或旧手机能把密钥带到新手机。密钥不会自动同步,只靠邮箱和 Face ID 找不回钱包。':
    "Only your recovery code or your old phone can move your keys to a new phone. Your email and Face ID alone can't restore your wallet.",
  '这是非托管钱包。即使平台停止服务,你也可凭恢复码在本机导出 EVM、波场和比特币的私钥。Solana 和 Sui 的密钥还不能导出,那时这两条链上的资产就转不出来了。请务必备份好恢复码。':
    "You control this wallet, not us. If our service ever shuts down, your recovery code lets you export your EVM, Tron and Bitcoin keys on this phone. You can't export Solana and Sui keys yet, so you couldn't move what you have there. Keep your recovery code safe.",
  '私钥保存在本机设备(iOS 钥匙串 / 安卓密钥库),完整私钥仅在本机使用,绝不上传服务器。换手机时,只有助记词或私钥能找回它。':
    'Your private key stays on this phone (iOS Keychain / Android Keystore), and we never upload it. On a new phone, only your recovery phrase or private key can restore the wallet.',
  '· 恢复码加上你的邮箱就能接管这个钱包,务必离线保管、不要告诉任何人。它可找回你名下的全部 MPC 钱包。':
    '· Anyone with the recovery code and your email can take over this wallet. Keep it offline and never share it. It restores all your MPC wallets.',
  '本机没有该钱包的私钥。请先用它的助记词或私钥重新导入。':
    "This wallet's keys aren't on this phone. Import it again with its recovery phrase or private key.",
  'Solana 和 Sui 的密钥由两部分组成,其他钱包无法导入,所以不能导出。请先把这两条链上的资产转到别的地址。':
    "You can't export Solana and Sui keys, because no other wallet can import them. Move what you have on these two chains to another address first.",
  '钱包已创建完成。换手机时,只有这组助记词能找回它。':
    'Your wallet is ready. On a new phone, only this recovery phrase can restore it.',
  '换手机时,用恢复码加邮箱,或用旧手机扫码,把密钥带过去。':
    'On a new phone, use your recovery code and email, or scan with your old phone.',
  '完整私钥只在这台手机上,服务端没有任何部分。请抄写助记词:它在任何钱包 App 里都能用,手机丢失后,只有它能找回这个钱包。':
    'Your private key is only on this phone. Write down the recovery phrase: it works in any wallet app, and if you lose this phone, nothing else can restore your wallet.',
  'MPC 钱包每次转账都需要我们的服务;私钥钱包的助记词在任何钱包 App 里都能用,但丢了就没人能找回。':
    "An MPC wallet needs our service for every payment. A private-key wallet's recovery phrase works in any wallet app, but if you lose it, nobody can get it back.",
  '这台手机没有设置锁屏:没有它不能转账,谁拿到手机都能看到你的钱包。请先在系统设置里设置锁屏密码、指纹或面容。':
    "Your phone has no screen lock. You can't send money without one, and anyone who picks up your phone can see your wallet. Set a passcode, fingerprint or face in your phone's settings first.",
  '查看/导出私钥': 'View / export private keys',
  '按各条链导出私钥,可导入 MetaMask、Phantom 等其他钱包':
    'One key per chain, for MetaMask, Phantom and other wallets',
  '按各条链导出私钥,可导入 MetaMask、TronLink 等其他钱包':
    'One key per chain, for MetaMask, TronLink and other wallets',
  '确认周围无人偷窥后,验证身份查看。': "Make sure nobody is watching, then confirm it's you.",
  验证身份并显示: 'Verify and show',
  '正在验证身份…': 'Verifying…',
  '这台手机没有设置锁屏,无法确认是你本人。请先在系统设置里设置锁屏密码、指纹或面容。':
    "Your phone has no screen lock, so we can't tell it's you. Set a passcode, fingerprint or face in your phone's settings first.",
  '身份验证未通过,请重试。': "We couldn't verify you. Please try again.",
  无法查看: "Can't show this",
  '操作失败,请重试。': 'Something went wrong. Please try again.',
  '该钱包由单个私钥导入,没有助记词。请到「查看/导出私钥」保存私钥。':
    'You imported this wallet with a single private key, so it has no recovery phrase. Save the key under "View / export private keys".',
  '该钱包没有可导出的私钥。': 'This wallet has no private keys to export.',
  'MPC 钱包导出需要你的恢复码(用于取回另一半密钥在本机重组);换过码的请用最新那串。':
    'To export from an MPC wallet, enter your recovery code. If you changed it, use the newest one.',
  输入你的恢复码: 'Enter your recovery code',
  验证并导出私钥: 'Verify and export private keys',
  '私钥是这条链上资产的完全控制权,拿到私钥的人可以转走你的全部资产。':
    'Anyone with your private key can take everything you have on this chain.',
  '切勿截图或录屏,勿发送、勿粘贴到任何网站或告诉任何人。':
    "Don't take a screenshot or recording. Don't send it, paste it into a website or tell anyone.",
  复制私钥: 'Copy Private Key',
  '复制后请立即粘贴到目标钱包并清空剪贴板。关闭此页后私钥不再保留。':
    'Paste the key into your other wallet right away, then clear your clipboard. The key is gone when you close this page.',

  多设备恢复: 'Restore from another device',
  '在你的两台设备间安全转移钱包密钥,无需手抄恢复码。新设备先验证邮箱即可,无需登录。':
    'Move your wallet keys from one of your devices to another, without typing a recovery code. On the new one, you only need your email.',
  '我是新设备(出示二维码)': 'New device: show QR code',
  '本设备缺少密钥,生成二维码让旧设备扫描以接收密钥。':
    'This device has no keys yet. Show a QR code and scan it with your old one.',
  '我有钱包(扫描二维码)': 'Old device: scan QR code',
  '本设备持有密钥,扫描新设备的二维码,把密钥安全发送过去。':
    'This device has your keys. Scan the QR code on your new one to send them over safely.',
  '扫码恢复无需登录。先输入你注册钱包时用的邮箱,我们发一条验证码。':
    "No need to sign in. Enter the email you signed up with, and we'll send you a code.",
  '在旧手机上打开 App,点首页的扫码按钮扫描此二维码,并核对两屏验证码一致。':
    'Open the app on your old phone and scan this code with the scan button on Home. Check that both screens show the same number.',
  验证码: 'Verification code',
  '等待旧设备发送密钥…': 'Waiting for your old device…',
  迁移完成: 'Transfer complete',
  '已接收 N 个钱包的密钥,现在可以在本设备正常转账了。':
    'Wallets received: N. You can now send from them on this device.',
  出错了: 'Something went wrong',
  重新生成: 'Regenerate',
  创建会话失败: "Couldn't start the transfer",
  '接收密钥失败,请点"重新生成"重试': 'Failed to receive keys. Tap “Regenerate” to try again.',
  '发送方应是你那台仍持有钱包、且已登录该账号的旧设备。请在旧设备上打开本页扫码。':
    'Your old device still has your wallet. Sign in there, open this page and scan.',
  对准新设备屏幕上的二维码: 'Point at the QR code on your new device',
  无效的二维码: 'Invalid QR code',
  二维码内容不完整: 'This QR code is incomplete',
  核对验证码: 'Compare the codes',
  '拿到密钥的设备能转走你的全部资产。只发送到你自己手里的设备,网页上或别人发来的二维码都是骗局。':
    "Anyone with your keys can take everything you own. Only send them to a device you're holding. A QR code on a website or from someone else is a scam.",
  '请确认另一台设备屏幕显示的验证码与下方一致,再继续:':
    'Only continue if your other device shows this code:',
  '一致,发送': 'They match, send',
  '正在安全发送密钥…': 'Sending keys safely…',
  已发送一批: 'Keys sent',
  '已把 N 个钱包安全发送到新设备。如果新设备还在等待(出示了新的二维码),请继续扫描;否则点完成。':
    'Wallets sent to your new device: N. If it shows a new QR code, keep scanning. Otherwise, tap Done.',
  继续扫描: 'Keep scanning',
  '旧手机丢了?把它退出登录': 'Lost your old phone? Sign it out',
  '如果有人可能知道旧手机的锁屏密码,请把资产转到新钱包:他还能重新登录,钱包密钥也还在那台手机上。':
    'If someone might know its passcode, move your money to a new wallet. They could sign in again, and your keys are still on that phone.',

  // What the recovery code covers
  你还没有恢复码: "You don't have a recovery code yet",
  有钱包还没有备份: 'Not all wallets are backed up',
  '你现在的恢复码找不回:{wallets}': "Your current recovery code can't restore: {wallets}",
  加入现在的恢复码: 'Add to my recovery code',
  '找回之前的钱包?': 'Restore your old wallets?',
  '这个邮箱之前的账号已删除,它的 MPC 钱包现在还能用恢复码找回。':
    'You deleted the account with this email. For now, you can still restore its MPC wallets with your recovery code.',
  用恢复码找回: 'Use recovery code',
}
