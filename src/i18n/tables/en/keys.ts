/** Private-key wallets, phrase backup, showing keys, and moving keys to another device. */
export const keys: Record<string, string> = {
  '使用私钥钱包(助记词 / 导入私钥)': 'Use a private-key wallet (phrase or key)',
  新建助记词钱包: 'New recovery-phrase wallet',
  '生成一组新助记词,派生 EVM / TRX / SOL / BTC 地址':
    'A new phrase with EVM / TRX / SOL / BTC addresses',
  导入已有钱包: 'Import a wallet',
  用助记词或单个私钥导入: 'With a recovery phrase or a single private key',

  导入钱包: 'Import wallet',
  导入: 'Import',
  'EVM / TRX / BTC': 'EVM / TRX / BTC',
  Solana: 'Solana',
  私钥类型: 'Key type',
  '一个 secp256k1 私钥可同时得到 EVM、TRX、BTC 地址。':
    'One secp256k1 key gives your EVM, TRX and BTC addresses.',
  'Solana 使用 ed25519,私钥仅对应 SOL 地址。':
    'Solana uses ed25519, so this key gives a SOL address only.',
  '输入 12 或 24 个助记词,用空格分隔': 'Enter your 12 or 24 words, separated by spaces',
  '输入 Base58 私钥': 'Enter the Base58 private key',
  '输入 0x 开头的十六进制私钥': 'Enter the hexadecimal private key (0x…)',
  '私钥 / 助记词只在本机处理并加密保存,绝不会上传服务器。请确认周围环境安全。':
    'Your key or phrase is handled and encrypted on this device only and never uploaded. Make sure nobody is watching.',
  需要先登录: 'Please sign in first',
  '助记词无效,请检查后重试(通常为 12 或 24 个英文单词)。':
    'This recovery phrase is not valid. Check it and try again (usually 12 or 24 English words).',
  '私钥格式无效,请检查后重试。': 'This private key is not valid. Check it and try again.',

  正在创建钱包: 'Creating wallet',
  正在导入钱包: 'Importing wallet',
  生成多链地址: 'Create addresses on many chains',
  '查询链上余额(SOL / BTC)': 'Check balances (SOL / BTC)',
  注册并保存钱包: 'Register and save the wallet',
  '已生成 {n} 条链地址': '{n} addresses created',

  选择要导入的地址: 'Choose addresses to import',
  '已自动勾选有资产的地址。比特币可有多种地址类型、Solana 有多种派生方式,请核对与你原钱包一致。':
    'Addresses with assets are already ticked. Bitcoin has several address types and Solana several derivations, so compare them with your old wallet.',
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
  '{chain} · 只能收款': '{chain} · receives only',
  '收到的钱要等密钥到了这台手机才能转出。这里也无法核对收款地址:收大额之前,请在有密钥的手机上核对一遍。':
    "What arrives can't be moved until the keys are on this phone. It can't check the address either: before a large amount, compare it on a phone that has the keys.",
  '如果平台停止服务,MPC 钱包在 Solana 和 Sui 上的资产就转不出来了。大额请存到私钥钱包。':
    'If our service ever ends, what an MPC wallet holds on Solana and Sui is stuck. Keep large amounts in a private-key wallet.',
  '检测到该私钥对应的地址,是你钱包【{w}】的 {cover} 地址。并入后本设备可签 {cover};其余链({rest})在本设备仍为只读,需再导入对应私钥或助记词。':
    'The address for this private key is the {cover} address of your wallet [{w}]. After merging, this device can sign {cover}. The other chains ({rest}) stay view-only here until you import their private key or recovery phrase.',
  作为独立钱包导入: 'Import as a separate wallet',

  助记词还没有备份: 'Recovery phrase not backed up',
  '钱包已创建,但助记词还没有备份。现在关闭的话,之后可以在「钱包管理」里继续备份;备份完成前建议不要存入资产。':
    "Your wallet is ready, but its recovery phrase isn't backed up. If you close now, you can finish the backup later under Manage wallets. Until then, it's best not to deposit anything.",
  继续备份: 'Back up now',
  稍后备份: 'Later',

  备份助记词: 'Back up recovery phrase',
  无法备份助记词: "Couldn't back up the recovery phrase",
  '该钱包由单个私钥导入,没有助记词可备份。请妥善保管你导入时的私钥。':
    'This wallet was imported from a single private key, so there is no recovery phrase to back up. Keep that private key safe.',
  '导出失败,请重试。': 'Export failed. Please try again.',
  备份你的助记词: 'Back up your recovery phrase',
  '助记词是恢复钱包的唯一凭证,请离线抄写在纸上妥善保管。':
    'The recovery phrase is the only way to restore this wallet. Write it on paper and keep it offline.',
  '一旦丢失或泄露,资产将永久损失,任何人都无法帮你找回。':
    'If it is lost or leaked, your assets are gone for good and nobody can get them back.',
  '切勿截图或录屏,勿发送、勿告诉任何人。':
    'Do not take a screenshot or recording, and do not send or tell it to anyone.',
  '确认周围无人偷窥后再显示助记词。': 'Make sure nobody is watching before you show the phrase.',
  '我已知晓风险,显示助记词': 'I understand, show the phrase',
  '我已抄好,下一步验证': "I've written it down, continue",
  验证你的备份: 'Check your backup',
  '请按你抄写的助记词,选出下列编号位置对应的单词。':
    'From the phrase you wrote down, choose the word at each position.',
  '选择有误,请对照你抄写的助记词重试。':
    'Not quite. Compare with the phrase you wrote down and try again.',
  返回重新查看助记词: 'Show the phrase again',

  安全与备份: 'Security & Backup',
  '在这里查看你的助记词和私钥。请在无人偷窥的环境下操作。':
    'See your recovery phrase and private keys here. Make sure nobody is watching.',
  '在这里查看/导出各链私钥。请在无人偷窥的环境下操作。':
    'See and export the private key of each chain here. Make sure nobody is watching.',
  查看助记词: 'View recovery phrase',
  '恢复整个钱包的唯一凭证,请离线抄写保存':
    'The only way to restore the whole wallet. Write it down and keep it offline',
  '密钥不会自动同步到别的手机。请立即备份恢复码;否则一旦更换或丢失手机,将无法找回钱包资产。':
    "Keys aren't synced to other phones. Back up your recovery code now: if this phone is lost or replaced, nothing else brings your wallet back.",
  有钱包留在旧恢复码下: 'Some wallets keep the old code',
  '只有你的恢复码或旧手机能把密钥带到新手机。密钥不会自动同步,只靠邮箱和 Face ID 找不回钱包。':
    "Only your recovery code or your old phone brings the keys to a new one. Keys aren't synced, and email and Face ID alone don't restore the wallet.",
  '这是非托管钱包。即使平台停止服务,你也可凭恢复码在本机导出 EVM、波场和比特币的私钥。Solana 和 Sui 的密钥还不能导出,那时这两条链上的资产就转不出来了。请务必备份好恢复码。':
    "This is a non-custodial wallet. Even if the platform stops, your recovery code lets you export the EVM, Tron and Bitcoin keys on this device. Solana and Sui keys can't be exported yet, so what lies on these two chains would be stuck. Keep your recovery code safe.",
  '私钥保存在本机设备(iOS 钥匙串 / 安卓密钥库),完整私钥仅在本机使用,绝不上传服务器。换手机时,只有助记词或私钥能找回它。':
    'The private key is kept on this device (iOS Keychain / Android Keystore). It is only used here and never uploaded. On a new phone, only the recovery phrase or the private key brings it back.',
  '· 恢复码加上你的邮箱就能接管这个钱包,务必离线保管、不要告诉任何人。它可找回你名下的全部 MPC 钱包。':
    '· Anyone with the recovery code and your email can take over this wallet. Keep it offline and tell nobody. It restores all your MPC wallets.',
  '本机没有该钱包的私钥。请先用它的助记词或私钥重新导入。':
    "The keys of this wallet aren't on this device. Import it again with its recovery phrase or private key first.",
  'Solana 和 Sui 的密钥由两部分组成,其他钱包无法导入,所以不能导出。请先把这两条链上的资产转到别的地址。':
    "Solana and Sui keys are made in two parts, which no other wallet can import, so they can't be exported. Move what you have on these two chains to another address first.",
  '钱包已创建完成。换手机时,只有这组助记词能找回它。':
    'Your wallet is ready. On a new phone, only this recovery phrase brings it back.',
  '换手机时,用恢复码加邮箱,或用旧手机扫码,把密钥带过去。':
    'To move to a new phone, use your recovery code and email, or scan with the old phone.',
  '完整私钥只在这台手机上,服务端没有任何部分。请抄写助记词:它在任何钱包 App 里都能用,手机丢失后,只有它能找回这个钱包。':
    'The whole private key is on this phone, and the service has no part of it. Write the recovery phrase down: it works in any wallet app, and if the phone is lost, only the phrase brings this wallet back.',
  'MPC 钱包每次转账都需要我们的服务;私钥钱包的助记词在任何钱包 App 里都能用,但丢了就没人能找回。':
    'An MPC wallet needs our service for each transfer. The recovery phrase of a private-key wallet works in any wallet app, but nobody can restore the wallet without it.',
  '这台手机没有设置锁屏:没有它不能转账,谁拿到手机都能看到你的钱包。请先在系统设置里设置锁屏密码、指纹或面容。':
    "This phone has no screen lock: without one you can't send money, and whoever holds the phone sees your wallet. Set a passcode, fingerprint or face in the phone's settings first.",
  '查看/导出私钥': 'View / export private keys',
  '按各条链导出私钥,可导入 MetaMask、Phantom 等其他钱包':
    'One key per chain, for MetaMask, Phantom and other wallets',
  '按各条链导出私钥,可导入 MetaMask、TronLink 等其他钱包':
    'One key per chain, for MetaMask, TronLink and other wallets',
  '确认周围无人偷窥后,验证身份查看。': 'Make sure nobody is watching, then verify to view.',
  验证身份并显示: 'Verify and show',
  '正在验证身份…': 'Verifying…',
  '这台手机没有设置锁屏,无法确认是你本人。请先在系统设置里设置锁屏密码、指纹或面容。':
    "This phone has no screen lock, so it can't tell that it is you. Set a passcode, fingerprint or face in the phone's settings first.",
  '身份验证未通过,请重试。': 'Verification failed. Please try again.',
  无法查看: "Can't show this",
  '操作失败,请重试。': 'Something went wrong. Please try again.',
  '该钱包由单个私钥导入,没有助记词。请到「查看/导出私钥」保存私钥。':
    'This wallet was imported from a single private key and has no recovery phrase. Save the key under "View / export private keys".',
  '该钱包没有可导出的私钥。': 'This wallet has no private keys to export.',
  'MPC 钱包导出需要你的恢复码(用于取回另一半密钥在本机重组);换过码的请用最新那串。':
    'Exporting from an MPC wallet takes your recovery code: it brings back the other half of the key, which is put together on this device. If you changed the code, use the latest one.',
  输入你的恢复码: 'Enter your recovery code',
  验证并导出私钥: 'Verify and export private keys',
  '私钥是这条链上资产的完全控制权,拿到私钥的人可以转走你的全部资产。':
    'A private key gives full control of your assets on its chain. Whoever has it can take everything.',
  '切勿截图或录屏,勿发送、勿粘贴到任何网站或告诉任何人。':
    'Do not take a screenshot or recording. Do not send it, paste it into a website or tell anyone.',
  复制私钥: 'Copy private key',
  '复制后请立即粘贴到目标钱包并清空剪贴板。关闭此页后私钥不再保留。':
    'Paste the key into your other wallet right away, then clear the clipboard. Nothing is kept once you close this page.',

  多设备恢复: 'Restore across devices',
  '在你的两台设备间安全转移钱包密钥,无需手抄恢复码。新设备先验证邮箱即可,无需登录。':
    'Move your wallet keys safely between two of your devices, without copying a recovery code. The new device only needs your email, no sign-in.',
  '我是新设备(出示二维码)': 'New device: show QR code',
  '本设备缺少密钥,生成二维码让旧设备扫描以接收密钥。':
    'This device has no keys yet. Show a QR code for your old one to scan.',
  '我有钱包(扫描二维码)': 'Old device: scan QR code',
  '本设备持有密钥,扫描新设备的二维码,把密钥安全发送过去。':
    "This device has your keys. Scan your new one's QR code to send them over safely.",
  '扫码恢复无需登录。先输入你注册钱包时用的邮箱,我们发一条验证码。':
    'No sign-in needed. Enter the email you signed up with and we will send you a code.',
  '在旧手机上打开 App,点首页的扫码按钮扫描此二维码,并核对两屏验证码一致。':
    'Open the app on your old phone and scan this code with the scan button on Home. Check that both screens show the same number.',
  验证码: 'Verification code',
  '等待旧设备发送密钥…': 'Waiting for your old device…',
  迁移完成: 'Transfer complete',
  '已接收 N 个钱包的密钥,现在可以在本设备正常转账了。':
    'Wallets whose keys arrived: N. You can now transfer with them on this device.',
  出错了: 'Something went wrong',
  重新生成: 'Regenerate',
  创建会话失败: "Couldn't start the transfer",
  '接收密钥失败,请点"重新生成"重试': 'Failed to receive keys. Tap “Regenerate” to try again.',
  '发送方应是你那台仍持有钱包、且已登录该账号的旧设备。请在旧设备上打开本页扫码。':
    'The sending device is your old one, which still has the wallet and is signed in. Open this page there to scan.',
  对准新设备屏幕上的二维码: 'Point at the QR code on your new device',
  无效的二维码: 'Invalid QR code',
  二维码内容不完整: 'This QR code is incomplete',
  核对验证码: 'Compare the codes',
  '拿到密钥的设备能转走你的全部资产。只发送到你自己手里的设备,网页上或别人发来的二维码都是骗局。':
    'The device that gets the keys can take everything you own. Send them only to a device in your own hands: a QR code on a website or from somebody else is a scam.',
  '请确认另一台设备屏幕显示的验证码与下方一致,再继续:':
    'Continue only if your other device shows this same code:',
  '一致,发送': 'Same, send',
  '正在安全发送密钥…': 'Sending keys safely…',
  已发送一批: 'Keys sent',
  '已把 N 个钱包安全发送到新设备。如果新设备还在等待(出示了新的二维码),请继续扫描;否则点完成。':
    'Wallets sent safely to your new device: N. If it is still waiting and shows a new QR code, keep scanning. Otherwise tap Done.',
  继续扫描: 'Keep scanning',
  '旧手机丢了?把它退出登录': 'Lost your old phone? Sign it out',
  '如果有人可能知道旧手机的锁屏密码,请把资产转到新钱包:他还能重新登录,钱包密钥也还在那台手机上。':
    'If somebody may know its passcode, move your money to a new wallet: they can sign in again, and the keys are still on that phone.',

  // What the recovery code covers
  你还没有恢复码: 'You have no recovery code yet',
  有钱包还没有备份: 'Not all wallets are backed up',
  '你现在的恢复码找不回:{wallets}': 'Your current recovery code does not bring back: {wallets}',
  加入现在的恢复码: 'Add to my recovery code',
  '找回之前的钱包?': 'Restore your earlier wallets?',
  '这个邮箱之前的账号已删除,它的 MPC 钱包现在还能用恢复码找回。':
    'The account of this address was deleted. For now its recovery code still brings the MPC wallets back.',
  用恢复码找回: 'Use recovery code',
}
