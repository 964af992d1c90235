/** History, wallets, contacts, own tokens, the gas pack, NFTs and buying. */
export const walletMore: Record<string, string> = {
  收入: 'Received',
  更早: 'Earlier',
  来自: 'From',
  撤销授权: 'Revoke',
  合约交易: 'Contract call',
  '搜索币种 / 链 / 地址 / hash': 'Search token / chain / address / hash',
  '加载失败,请重试': 'Could not load. Please try again',
  暂无交易记录: 'No transactions yet',
  加载更多: 'Load more',
  没有更多记录了: 'No more records',

  我的钱包: 'My Wallets',
  投资组合: 'Portfolio',
  暂无钱包: 'No wallets yet',
  切换: 'Switch',
  切换到此钱包: 'Switch to this wallet',
  当前: 'Active',
  部分可签: 'Signs partly',
  只读: 'Read-only',
  仅查看: 'View only',
  恢复码未备份: 'Not in current code',
  助记词未抄写: 'Phrase not saved',
  请在另一台手机上备份: 'Back up on your other phone',
  '这个钱包的密钥不在这台手机上。请在能用它转账的那台手机上打开 App,点「去备份」。':
    "This wallet's keys are not on this phone. Open the app on the phone that can send from it, then tap Back up.",

  '备注名(可选)': 'Name (optional)',
  '例如:老王': 'e.g. Alice',
  '0x... / T... / 其他链地址': '0x... / T... / address on another chain',
  添加联系人: 'Add contact',
  存为联系人: 'Save as contact',
  地址格式不对: 'The address is not valid',
  '请检查所选网络是否与地址匹配({net})':
    'Check that the address belongs to the chosen network ({net})',
  添加失败: 'Could not add',
  删除联系人: 'Delete contact',
  '确定删除该联系人吗?': 'Delete this contact?',
  删除: 'Delete',

  添加代币: 'Add token',
  选择链: 'Choose chain',
  '0x... 或 SPL mint': '0x... or SPL mint',
  '搜索 / 解析': 'Search / look up',
  代币符号: 'Token symbol',
  '如 USDC': 'e.g. USDC',
  '精度 decimals': 'Decimals',
  请输入合约地址: 'Enter the contract address',
  未自动解析到: 'Token not found',
  可手动填写代币符号与精度后添加: 'Fill in the symbol and decimals yourself to add it',
  解析失败: 'Lookup failed',
  '该链可能不支持自动解析,可手动填写后添加':
    'This chain may not support lookup. Fill in the details yourself to add the token',
  请填写代币符号: 'Enter the token symbol',
  已添加: 'Added',
  '代币已加入,余额将在刷新后显示': 'The token was added. Its balance shows after the next refresh',
  好: 'OK',

  'Gas 费包': 'Gas Balance',
  费包余额: 'Gas balance',
  稳定币桶: 'Stablecoins',
  'KVX 桶': 'KVX',
  '今日还剩 {n} / {total} 笔免费代付': '{n} of {total} free sponsored transactions left today',
  'Gas 代付功能即将开放': 'Gas sponsorship is coming soon',
  '什么是 Gas 费包': 'What is the gas balance?',
  '一键充值 · 充值这一步的 gas 平台免费垫付':
    'Top up in one tap. We pay the network fee of the top-up',
  '在下方选择网络、币种和金额,点充值即可在钱包内直接发起并签名,平台为这笔充值免费垫付网络手续费。充值后转账或交易时勾选「使用 Gas 代付」,由平台先行垫付各链 gas,再从费包按等值扣除结算,每天前几笔免费。':
    'Choose a network, token and amount below, then tap Top up and sign in your wallet. We pay the network fee of this top-up. Afterwards, turn on "Use gas sponsorship" when you transfer or trade: we pay the gas on each chain and take the same value from your gas balance. The first few each day are free.',
  '充值 Gas 费包': 'Top up gas balance',
  '充进来的钱只能用来付网络费,不能提取。':
    'This money only pays network fees. It cannot be withdrawn.',
  '{sum} 已付出,正在等待入账': '{sum} paid, waiting to be credited',
  '没有名单收录这个合约。任何人都能发行叫这个名字的代币,请先核对合约地址。':
    'No list names this contract. Anybody can make a token of this name, so check the address first.',
  充值到费包: 'Top up your gas balance',
  输入充值金额: 'Enter the top-up amount',
  '收款(平台费包地址)': 'Recipient (our gas balance address)',
  '该网络收款地址未配置,暂无法充值':
    'This network has no deposit address yet, so you cannot top up from it',
  '暂无可充值的网络,请确认钱包已创建对应链地址。':
    'No network to top up from. Check that your wallet has an address on one of them.',
  '充值即在钱包内发起一笔到平台地址的转账并签名;这笔的网络手续费由平台免费垫付。到账以链上核实为准。':
    'A top-up is a transfer from your wallet to our address, which you sign. We pay its network fee. It counts once it is confirmed on-chain.',
  '签名并广播中…': 'Signing and sending…',
  '等待链上确认并入账…': 'Waiting for on-chain confirmation…',
  余额不足: 'Insufficient balance',
  充值成功: 'Top-up complete',
  已入账: 'Credited',
  充值已提交: 'Top-up sent',
  '交易已广播,到账确认后费包余额会自动更新(可下拉刷新)。':
    'The transaction was sent. Your gas balance updates once it is confirmed (pull down to refresh).',
  充值失败: 'Top-up failed',
  明细: 'Details',
  免费: 'free',
  充值垫付: 'Sponsored top-up',
  代付: 'Sponsored',

  '转移 NFT': 'Send NFT',
  '未选择 NFT': 'No NFT chosen',
  '这个钱包里没有这个 NFT': 'This wallet does not hold this NFT',
  'EVM 地址格式不对(应为 0x 开头 + 40 位十六进制)':
    'This is no EVM address (0x and 40 hexadecimal digits)',
  'SOL 地址格式不对': 'This is no SOL address',
  'Sui 地址格式不对(应为 0x 开头 + 64 位十六进制)':
    'This is no Sui address (0x and 64 hexadecimal digits)',
  'Solana 地址或选择联系人': 'Solana address or choose a contact',
  'Sui 地址(0x…)或选择联系人': 'Sui address (0x…) or choose a contact',
  收款地址不能是本钱包地址: 'The recipient cannot be this wallet itself',
  数值不能为负: 'The number cannot be negative',
  预估手续费: 'Est. fee',
  '网络手续费(gas)将从你在该链的': 'The network fee (gas) comes out of your',
  余额中扣除: 'balance on this chain',
  '确认转移 NFT': 'Confirm NFT transfer',
  数量: 'Quantity',
  '请仔细核对收款地址,NFT 转出上链后不可撤销。':
    'Check the recipient carefully. Once on-chain, the transfer cannot be undone.',
  确认并签名: 'Confirm & Sign',

  购买加密货币: 'Buy crypto',
  '由 Onramper 聚合 · 支持信用卡 / Apple Pay / 银行转账 · Vexley 不收额外费用':
    'Powered by Onramper · Credit card / Apple Pay / bank transfer · No extra fees from Vexley',
  '这笔交易要付这么多网络费。确认后才会签名。':
    'This is the network fee for this transaction. It is only signed once you confirm.',
}
