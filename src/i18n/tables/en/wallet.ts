/**
 * Translates balances, networks, fee notes and transfer checks from their Chinese text. Values go
 * in by name, not position: '余额不足,可用 {n} {sym}' puts the amount first, while the English with 5
 * and SOL reads "Not enough SOL. You have 5". Some entries are pieces of a longer line, such as
 * 'Chain ID =', "Send at least" and the one that begins with a full stop, so their edges must fit
 * the neighbouring text. Amounts such as 2.5 CSPR are written into both key and value; changing
 * one means changing both, and the text that looks it up. An EVM address has 42 characters: 0x
 * plus 40 digits.
 */
export const wallet: Record<string, string> = {
  钱包: 'Wallet',
  资产: 'Assets',
  代币: 'Token',
  余额: 'Balance',
  链: 'Chain',
  网络: 'Network',
  地址: 'Address',
  转账: 'Transfer',
  发送: 'Send',
  已发送: 'Sent',
  收款: 'Received',
  充值: 'Top up',
  网络费: 'Network fee',
  网络手续费: 'Network fee',
  能量: 'Energy',
  带宽: 'Bandwidth',
  已广播: 'On its way',
  交易记录: 'Transactions',
  '需为网络手续费预留约 {fee} · 请把金额降到 {max} 以内':
    'Leave about {fee} for the network fee. Lower the amount to {max} or less',
  '密钥不在这台手机上,所以它无法核对收款地址。收大额之前,请在有密钥的手机上核对一遍。':
    "The keys aren't on this phone, so we can't check the address. Before you receive a large amount, compare it on a phone that has them.",
  '仅向此地址转入 {chain} 网络的 {token} 等资产':
    'Only send {token} and similar assets on the {chain} network to this address',
  '今日代付额度已用完,本次由你的余额支付网络费':
    'Today’s sponsorship limit is used up; the network fee will be paid from your own balance this time',
  主流: 'Popular',
  'Cosmos 系': 'Cosmos chains',
  '非 EVM': 'Non-EVM',
  'BTC 系': 'Bitcoin chains',
  自定义网络: 'Custom networks',
  其他: 'Other',
  全部: 'All',
  预测市场: 'Prediction markets',
  工具: 'Tools',
  '另按占用存储收少量抵押(可退)': 'Plus a small storage deposit that you get back',
  按典型转账手续费估算: 'Based on a typical transfer',
  固定基础手续费: 'Fixed base fee',
  固定手续费: 'Fixed fee',
  '固定 gas 费估算': 'Based on a fixed gas fee',
  '固定手续费,转账最低 2.5 CSPR': 'Fixed fee. Minimum transfer is 2.5 CSPR',
  '已含 L1 数据费(实时估算)': 'Includes the L1 data fee',
  '含为收款方创建代币账户的租金(约 0.00204 SOL,首次)':
    "Includes opening the recipient's token account (~0.00204 SOL, first time only)",
  '已含网络优先费(实时)': 'Includes the priority fee',
  '按参考 gas 价实时估算(含可退存储押金)':
    'Live estimate, including a storage deposit that you get back',
  按中速费率实时估算: 'Live estimate at the medium fee rate',
  按中速费率估算: 'Estimated at the medium fee rate',
  带宽费: 'Bandwidth fee',
  输入收款地址后精确估算: 'Enter the recipient to see the exact fee',
  '首次转入该地址,能量约翻倍': 'The first transfer to this address takes about twice the energy',
  '收款方已有该币,能量较低': 'The recipient already has this token, so it takes less energy',
  '收款方首次收该币,能量约翻倍':
    "The recipient doesn't have this token yet, so it takes about twice the energy",
  保存失败: "Couldn't save",
  '仅支持 EVM 链。填入 RPC 后自动识别 Chain ID 与名称。':
    "Works with EVM chains. Enter an RPC URL, and we'll find the chain ID and name.",
  重新识别: 'Detect again',
  自动识别: 'Detect',
  自动识别或手填: "We'll detect it, or you can enter it",
  网络名称: 'Network name',
  '例如 Sonic': 'e.g. Sonic',
  原生币符号: 'Native coin symbol',
  '例如 S / ETH': 'e.g. S / ETH',
  '区块浏览器(可选)': 'Block explorer (optional)',
  '保存中…': 'Saving…',
  保存网络: 'Save network',
  '请先填写 RPC URL': 'Enter an RPC URL first',
  已识别: 'Detected',
  自动识别失败: "Couldn't detect it",
  '{name}(Chain ID {id})': '{name} (Chain ID {id})',
  'Chain ID =': 'Chain ID =',
  ',未在链表中,请手动补名称': ". We don't know this chain, so please enter a name.",
  添加自定义网络: 'Add custom network',
  网络与钱包: 'Networks & wallets',
  选择网络: 'Select network',
  搜索网络名称或币种: 'Search networks or coins',
  全: 'All',
  全部网络: 'All networks',
  原生币: 'Native coin',
  没有找到匹配的网络: 'No matching networks',
  '+ 添加自定义网络': '+ Add custom network',
  '自己添加的网络只供浏览器里的 DApp 使用:钱包不显示、也不能发送那里的资产。':
    "Networks you add only work with DApps in the browser. Your wallet can't show or send what you have there.",
  选择币种: 'Select token',
  '搜索币种 / 合约地址': 'Search token / contract address',
  所有网络: 'All networks',
  没找到该代币: 'Token not found',
  这条链上暂无代币: 'No tokens on this chain yet',
  选择钱包: 'Select wallet',
  '请填写名称 / chainId / RPC / 原生币符号':
    'Enter the name, chain ID, RPC URL and native coin symbol',
  'chainId 必须是数字': 'The chain ID must be a number',
  'RPC 地址格式无效': "This RPC URL isn't valid",
  'RPC 必须使用 https': 'The RPC URL must start with https',
  'RPC 地址不可指向本机或内网': "The RPC URL can't point to this device or a private network",
  'chainId 解析失败': "Couldn't read the chain ID",
  '这个地址没有节点应答,请检查 RPC 地址':
    "We can't find a network at this address. Check the RPC URL.",
  '余额不足,可用 {n} {sym}': 'Not enough {sym}. You have {n}',
  '其他网络上还有 {n} {sym}。每笔付款只能从一个网络付出。':
    'You have {n} {sym} more on other networks. You can only pay from one network at a time.',
  '收款方地址若未激活,本次至少需转 {amt} · 用于激活账户':
    "If the recipient's account is new, send at least {amt} to activate it",
  '单笔最小约 {amt} · 低于此金额会被网络当作粉尘拒绝':
    'Minimum per transfer is about {amt}. The network rejects anything lower',
  '单笔最小约 {amt}': 'Minimum per transfer is about {amt}',
  请输入金额: 'Enter an amount',
  '转账金额太小,本次至少需': 'The amount is too small. Send at least',
  'EVM 地址以 0x 开头,共 42 位。': 'An EVM address starts with 0x and has 42 characters.',
  'Tron 地址以 T 开头,共 34 位。': 'A TRON address starts with T and has 34 characters.',
  'Solana 地址由 32 到 44 位字母和数字组成。': 'A Solana address has 32 to 44 letters and digits.',
  'Sui 地址以 0x 开头,共 66 位。': 'A Sui address starts with 0x and has 66 characters.',
  '比特币地址以 bc1、1 或 3 开头。': 'A Bitcoin address starts with bc1, 1 or 3.',
  'XRP 地址以 r 开头。': 'An XRP address starts with r.',
  请填写收款地址: "Enter the recipient's address",
  '地址格式不对,请检查是否完整复制。':
    "This address doesn't look right. Make sure you copied all of it.",
  '该地址是代币合约地址,不是收款地址,转入将永久无法找回。':
    "This is a token's contract address. Anything you send there is lost for good.",
  '该地址是烧币/黑洞地址,转入将被永久销毁。':
    'This is a burn address. Anything you send there is gone for good.',
  '这个名字不是在这台手机上存的。有人盗用你的登录时,可能在名字后面换上自己的地址。请先向对方核对地址。':
    "You didn't save this name on this phone. If someone got into your account, they could have put their own address behind it. Check the address with the recipient first.",
  '网络费涨了。请核对新的网络费,再确认一次。':
    'The network fee went up. Check the new fee, then confirm again.',
  转账被中断了: 'Your transfer was interrupted',
  '{amount} 可能已经转出。请先查看这笔交易,再决定是否重新转账。':
    '{amount} may already be on its way. Check the transaction before you send again.',
  '收款地址就是你当前钱包自己的地址,确认要转给自己吗?':
    'This is your own address. Send to yourself?',
  '该地址是一个合约地址,不是普通钱包地址,请确认对方要求向合约转账。':
    'This is a contract address, not a regular wallet. Make sure the recipient asked you to send to a contract.',
  '本应用暂不支持填写 Tag / Memo。若收款方是交易所或托管平台的充值地址(需要 Tag / Memo),请勿从这里转账,否则资金可能无法到账。':
    "You can't add a tag or memo here yet. If this address belongs to an exchange that needs one, don't send from here, or your money may never arrive.",
  '费包余额不足,请先充值或本次自付手续费':
    'Gas balance is too low. Top it up, or pay the fee yourself this time',
  '今天的免费付款已用完,明天又有 {n} 笔。':
    "You've used today's free payments. You get {n} more tomorrow.",
  '今日代付额度已用完,请明日再试或本次自付手续费':
    "You've used today's free payments. Try again tomorrow, or pay the fee yourself this time",
  '使用代付需先用通行密钥(Face ID)登录':
    'Sign in with your passkey (Face ID) to pay no network fee',
  '新账户暂不可使用代付,请稍后再试':
    'Your account is too new for free payments. Please try again later',
  '正在计算代付费用…': 'Calculating your fee…',
  '本次暂不可代付,可自付手续费继续': "We can't cover the fee this time. You can pay it yourself",
  '本笔由平台免费代付,不收手续费': 'We pay the network fee for you',
  从费包扣: 'From your gas balance:',
  抵扣手续费: 'for the fee',
  '今日还剩 {n} 笔免费代付': 'Free payments left today: {n}',
  '横幅 {n}/{total}': 'Banner {n} of {total}',
  '钱包已就绪。先收到第一笔钱,就可以转账、兑换和发红包。':
    'Your wallet is ready. Add some money to start sending, swapping and giving red packets.',
  '合约账户另有 {amount}': '+ {amount} in your perps account',
  '红包里另有 {amount}': '+ {amount} in red packets',
  '链接红包里另有 {amount}': '+ {amount} in red packet links',
  '另有 {amount} 正在到账': '+ {amount} on its way to you',
  'Gas 费包另有 {amount}': '+ {amount} gas balance',
  '其他钱包另有 {amount}': '+ {amount} in your other wallets',
  '原来那一笔已经上链,没有再付': "Your first payment went through. You didn't pay twice.",
  '对方是新地址,第一次至少要转 0.00089 SOL':
    'This address is new. Send at least 0.00089 SOL the first time.',

  '收款 {symbol}': 'Received {symbol}',
  '发送 {symbol}': 'Sent {symbol}',
}
