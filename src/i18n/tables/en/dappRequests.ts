/**
 * Supplies English for connection, transaction and signature requests, their risk warnings and the
 * replies given to a page. Slots go by name, not position, so word order may change: count = 5 and
 * done = 3 gives "3 of 5 transactions succeeded", though the Chinese puts the total first.
 * Warnings separate what can happen from what may happen or can't be known; keep that strength
 * when rewording. Limits such as 5% or one minute are written into key and value, so a changed
 * limit needs both edited. A few keys use the full-width comma, others the ASCII one, and a lookup
 * must match exactly.
 */
export const dappRequests: Record<string, string> = {
  // Connecting
  连接请求: 'Connection request',
  '这个网站想查看你的钱包地址和余额,并在之后向你发起签名请求。':
    'This site wants to see your wallet addresses and balances, and to ask you for signatures later.',
  将共享的地址: 'This site will see',
  '连接不会转走你的资产,每次签名和转账仍需你单独确认。只连接你信任的网站。':
    "Connecting can't move your money. You still confirm every signature and payment. Only connect to sites you trust.",

  // The sheet
  来源: 'From',
  未知网站: 'Unknown site',
  '确认后需 Face ID。请看清来源 dApp 与上述内容,授权/签名可能转移你的资产。':
    "You'll confirm with Face ID. Check the dApp and the details first: approvals and signatures can move your money.",
  '我已看清上面的风险,确认要签名': "I've read the risks above and want to sign",
  请仍核对下方交易详情: 'Still check the details below',
  风险: 'Risk',
  操作: 'Action',
  请求网站: 'Requesting site',

  // Transactions
  确认交易: 'Confirm transaction',
  确认授权额度: 'Approve token spending',
  '确认授权全部 NFT': 'Approve all NFTs',
  '正在模拟交易,核对金额…': 'Checking what this transaction does…',
  余额变化: 'Balance changes',
  收到: 'Receive',
  支出: 'You send',
  授权给: 'Approved for',
  交互合约: 'Contract',
  网络费用: 'Network fee',
  '正在估算…': 'Estimating…',
  暂时无法估算: "Can't estimate this right now",
  使用的钱包: 'Wallet',
  原始数据: 'Raw data',
  无上限: 'Unlimited',

  // Risks
  '一次会动用多种资产,请逐一核对': 'This uses several of your assets at once. Check each one',
  陌生授权对象: 'Unknown spender',
  '试运行没有通过,无法预先看到这笔交易会动用什么':
    "We couldn't test this transaction, so we don't know what it takes from you",
  对方之后可以转走你的代币: 'They can take your tokens later',
  你的代币账户会交给别人控制: 'Gives someone else control of your token account',
  整个钱包会交给别人控制: 'Gives someone else control of your whole wallet',
  网络费可能比平常高得多: 'The network fee may be much higher than usual',
  '你质押的 TRX 会借给别人用': 'Lends your staked TRX to someone else',
  '会动用你质押的 SOL': 'Affects your staked SOL',
  质押: 'Stake',
  解除质押: 'Unstake',
  取回质押: 'Withdraw stake',
  领取质押奖励: 'Claim staking rewards',
  恢复质押: 'Stake again',
  收回借出的质押: 'Take back what you lent',
  '签名后不会过期,对方可以等你有更多资产时再发出':
    'This never expires. Someone could wait until you have more, then use your signature',
  '会转走你的 NFT 或其他物品': 'Takes NFTs or other items from you',
  '别人会得到资产,可能是你存放在合约里的':
    'Someone else gets assets, maybe ones you keep in a contract',
  '这个网站的合约可能动用你存放在其中的资产,带来的也可能比这里显示的少':
    "This site's contract may use what you keep in it, or give you less than you see here",
  '直接付给这个合约的资产,谁都可以取走': 'Anyone can take what you pay straight to this contract',
  '按市价,收到的比付出的少 5% 以上': 'At market prices you get over 5% less than you pay',
  '对方的程序执行时,可能转走比这里更多的资产': 'Their program may take more than you see here',
  无法预先看到这笔交易会动用什么: "We can't tell what this transaction takes from you",
  '授权额度不低于代币总量,相当于无上限':
    "This allowance is larger than the whole token supply, so it's unlimited",
  '对方可以转走你在这个合集里的全部 NFT': 'They can take every NFT you have in this collection',
  授权期限过长: 'This allowance lasts too long',
  签名网络与当前网络不一致: 'This signature is for a different network',
  签名缺少验证合约: "This signature isn't tied to a contract, so others may accept it too",
  一次授权多个代币: 'One signature approves several tokens',
  '无法识别这个代币,请核对合约地址': "We don't know this token. Check its contract address",
  '消息里写的是另一个网站,对方可能用你的签名在那里冒充你':
    'This message names another site. They could use your signature to pose as you there',
  '这个签名可能就是动用资产的钥匙:请只在信任的网站签名':
    'This signature may unlock your assets. Only sign for sites you trust',
  '要登录的网站和当前页面不一致,可能是钓鱼网站':
    'This would sign you in to a different site than this page. It may be phishing',
  '和你刚才确认的不一样了,所以还没有签名。请重新核对。':
    "This has changed since you confirmed it, so we didn't sign it. Please check it again.",
  '有代币冒用了知名代币的名称,可能毫无价值。请核对它的合约地址':
    'A token here copies the name of a well-known one and may be worthless. Check its contract address',
  其中写明的地址: 'Address in this request',
  控制权: 'Control of',
  没有发现余额变化: 'No balance changes found',
  '对方的网址无法核实:签名后,对方可能以你的身份登录这里写明的网站':
    "We can't check this site's address. If you sign, it may be able to sign in as you at the site named here",
  '这条消息不是文字,无法看出签名后会发生什么':
    "This message isn't text. We can't tell what you would be signing",
  无法看出签名后会发生什么: "We can't tell what you would be signing",
  '只有一串哈希,无法看出签名后会发生什么':
    "This is only a code (a hash). We can't tell what you would be signing.",
  '签名后,其中写明的地址或密钥可能动用你的资产,或替你操作':
    'If you sign, the address or key in it may be able to use your assets or act for you',

  // Signatures
  登录签名: 'Sign-in signature',
  签名请求: 'Signature request',
  授权签名: 'Approval signature',
  签名消息: 'Message to sign',
  签名内容: 'Content to sign',
  签名应用: 'App named in the signature',
  验证合约: 'Verifying contract',
  授权有效至: 'Allowance valid until',
  签名截止: 'Signature valid until',
  无限: 'Unlimited',
  '无限(对方可随时转走该代币的全部余额)':
    'Unlimited (they can take all you have of this token at any time)',
  未知代币: 'Unknown token',
  陌生地址: 'Unknown address',
  '(二进制消息)': '(Binary message)',

  // Other families of chains
  交易签名: 'Transaction signature',
  '签名交易(不广播)': 'Sign only. The site sends it',
  签名并广播交易: 'Sign and send',
  'TRON 消息签名': 'TRON message signature',
  'TRON 交易签名': 'TRON transaction signature',
  'Solana 消息签名': 'Solana message signature',
  'Solana 交易签名': 'Solana transaction signature',
  'Solana 交易(签名并广播)': 'Solana transaction (sign and send)',
  'Solana 交易内容为序列化指令,请确认来源 dApp 可信':
    'The site built this transaction. Only continue if you trust it',
  'Sui 消息签名': 'Sui message signature',
  'Sui 交易签名': 'Sui transaction signature',
  'Sui 交易(签名并广播)': 'Sui transaction (sign and send)',
  'Sui 交易内容为序列化指令,请确认来源 dApp 可信':
    'The site built this transaction. Only continue if you trust it',
  'BTC 消息签名': 'BTC message signature',
  '发送 BTC': 'Send BTC',
  '这是借贷平台的抵押存款地址(非你自己的地址),款项将由平台托管桥用于放款':
    'This address belongs to the lending platform, not you. It uses your bitcoin as collateral for the loan',
  '比特币转出后无法撤回,请核对收款地址':
    "You can't take bitcoin back once it's sent. Check the recipient",

  // What a page is told. Sites look for the word "rejected".
  '钱包正在处理上一个签名，请稍候': 'Your wallet is still signing something else. Please wait',
  用户拒绝: 'The user rejected the request',
  用户拒绝连接: 'The user rejected the connection',
  请先创建钱包: 'Create a wallet first',
  该操作暂不支持: "This action isn't supported yet",
  这个应用需要的网络暂不支持: "We don't support the network this app needs yet",
  '为了资金安全，该签名方式已禁用': 'We turned off this way of signing to keep your money safe',
  当前版本暂不支持该签名方式: "This version doesn't support this way of signing yet",
  附言: 'Memo',
  投票: 'Vote',
  部署合约: 'Deploy contract',
  '这笔交易预计会失败,不会有任何效果': 'This transaction will probably fail and do nothing',
  '这个网站一再请求,已暂时忽略。刷新页面后它可以再次请求。':
    "This site keeps asking, so we're ignoring it for now. Reload the page to let it ask again.",
  '这个网站一再请求,一分钟内会被忽略': "This site keeps asking, so we'll ignore it for a minute",
  '这个网站只能在手机 App 中连接钱包': 'This site can only connect to your wallet in the phone app',
  '通过 WalletConnect 连接,网址由对方填写,无法核实':
    "Connected through WalletConnect. We can't check this site's address.",
  '这个钱包只能逐笔发送交易,不能把它们合成一笔':
    "This wallet sends transactions one by one and can't combine them",
  这组交易已经发送过: 'These transactions were already sent',
  找不到这组交易: "We can't find these transactions",
  '{count} 笔交易中已成功 {done} 笔': '{done} of {count} transactions succeeded',
  签名无效: "This signature isn't valid",
  '旧格式签名,不限定网站和网络,在别处也可能有效':
    "This old kind of signature isn't tied to a site or network, so it may work elsewhere too",
  '这是挂单:签名后,别人可以按其中的价格拿走你的资产':
    'This is an order. If you sign, others can take your assets at its price',
}
