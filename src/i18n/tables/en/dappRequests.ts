export const dappRequests: Record<string, string> = {
  // Connecting
  连接请求: 'Connection request',
  '这个网站想查看你的钱包地址和余额,并在之后向你发起签名请求。':
    'This site wants to see your wallet address and balance, and to send you signature requests later.',
  将共享的地址: 'Address to share',
  '连接不会转走你的资产,每次签名和转账仍需你单独确认。只连接你信任的网站。':
    'Connecting does not move your assets: you still confirm every signature and transfer. Only connect to sites you trust.',

  // The sheet
  来源: 'From',
  未知网站: 'Unknown site',
  '确认后需 Face ID。请看清来源 dApp 与上述内容,授权/签名可能转移你的资产。':
    'Face ID is needed after you confirm. Check the dApp and the details above: approvals and signatures can move your assets.',
  '我已看清上面的风险,确认要签名': 'I have read the risks above and want to sign',
  请仍核对下方交易详情: 'Still check the transaction details below',
  风险: 'Risk',
  操作: 'Action',
  请求网站: 'Requesting site',

  // Transactions
  确认交易: 'Confirm transaction',
  确认授权额度: 'Approve token spending',
  '确认授权全部 NFT': 'Approve all NFTs',
  '正在模拟交易,核对金额…': 'Simulating the transaction to check the amounts…',
  余额变化: 'Balance changes',
  收到: 'Receive',
  支出: 'Pay out',
  授权给: 'Approved for',
  交互合约: 'Contract',
  网络费用: 'Network fee',
  '正在估算…': 'Estimating…',
  暂时无法估算: 'Cannot be estimated right now',
  使用的钱包: 'Wallet used',
  原始数据: 'Raw data',
  无上限: 'Unlimited',

  // Risks
  '一次会动用多种资产,请逐一核对': 'Takes several assets at once. Check each of them',
  陌生授权对象: 'Unknown spender',
  '试运行没有通过,无法预先看到这笔交易会动用什么':
    'A trial run failed, so nobody can tell beforehand what this transaction takes',
  对方之后可以转走你的代币: 'Others will be able to take your tokens afterwards',
  你的代币账户会交给别人控制: 'Hands control of your token account to somebody else',
  整个钱包会交给别人控制: 'Hands control of the whole wallet to somebody else',
  网络费可能比平常高得多: 'The network fee may be far higher than usual',
  '你质押的 TRX 会借给别人用': 'Lends your staked TRX to somebody else',
  '会动用你质押的 SOL': 'Touches your staked SOL',
  质押: 'Stake',
  解除质押: 'Unstake',
  取回质押: 'Take back what was unstaked',
  领取质押奖励: 'Collect staking rewards',
  恢复质押: 'Stake again',
  收回借出的质押: 'Take back what was lent',
  '签名后不会过期,对方可以等你有更多资产时再发出':
    'Never expires once signed: others can wait until you own more, then send it',
  '会转走你的 NFT 或其他物品': 'Takes NFTs or other items from you',
  '别人会得到资产,可能是你存放在合约里的':
    'Others receive assets, perhaps ones that you keep in a contract',
  '这个网站的合约可能动用你存放在其中的资产,带来的也可能比这里显示的少':
    "This site's contract may use what you keep in it, or bring less than is shown here",
  '直接付给这个合约的资产,谁都可以取走': 'Anybody can take what is paid straight to this contract',
  '按市价,收到的比付出的少 5% 以上': 'At market prices you get over 5% less than you pay',
  '对方的程序执行时,可能转走比这里更多的资产':
    'When it runs, their program may take more than is shown here',
  无法预先看到这笔交易会动用什么: 'Nobody can tell beforehand what this transaction takes',
  '授权额度不低于代币总量,相当于无上限':
    'The allowance covers the whole token supply, which makes it unlimited',
  '对方可以转走你在这个合集里的全部 NFT':
    'The other party can take every NFT you hold in this collection',
  授权期限过长: 'The allowance stays valid for too long',
  签名网络与当前网络不一致: 'The signature is for another network than the current one',
  签名缺少验证合约: 'This signature is bound to no contract, so others may accept it too',
  一次授权多个代币: 'One signature approves several tokens',
  '无法识别这个代币,请核对合约地址': 'This token cannot be identified. Check its contract address',
  '消息里写的是另一个网站,对方可能用你的签名在那里冒充你':
    'The message names another site, where whoever asks could use your signature to pose as you',
  '这个签名可能就是动用资产的钥匙:请只在信任的网站签名':
    'This signature can be the key to assets: sign only for sites you trust',
  '要登录的网站和当前页面不一致,可能是钓鱼网站':
    'You would sign in to another site than this page. This may be phishing',
  '和你刚才确认的不一样了,所以还没有签名。请重新核对。':
    'This is no longer what you agreed to, so nothing was signed yet. Please check again.',
  '有代币冒用了知名代币的名称,可能毫无价值。请核对它的合约地址':
    'A token goes by the name of a well-known one and may be worthless. Check its contract address',
  其中写明的地址: 'Address named in it',
  控制权: 'Control of',
  没有发现余额变化: 'No balance change found',
  '对方的网址无法核实:签名后,对方可能以你的身份登录这里写明的网站':
    "This site's address can't be checked. Once you sign, it may sign in as you at the site named here",
  '这条消息不是文字,无法看出签名后会发生什么':
    'This message is not text, so nobody can tell what signing it does',
  无法看出签名后会发生什么: 'Nobody can tell what signing this does',
  '只有一串哈希,无法看出签名后会发生什么':
    'This is nothing but a hash, so nobody can tell what signing it does',
  '签名后,其中写明的地址或密钥可能动用你的资产,或替你操作':
    'Once you sign, the address or key named in it may use your assets or act for you',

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
    'Unlimited (the other party can take your whole balance of this token at any time)',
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
    'The site built this transaction. Go on only if you trust the site',
  'Sui 消息签名': 'Sui message signature',
  'Sui 交易签名': 'Sui transaction signature',
  'Sui 交易(签名并广播)': 'Sui transaction (sign and send)',
  'Sui 交易内容为序列化指令,请确认来源 dApp 可信':
    'The site built this transaction. Go on only if you trust the site',
  'BTC 消息签名': 'BTC message signature',
  '发送 BTC': 'Send BTC',
  '这是借贷平台的抵押存款地址(非你自己的地址),款项将由平台托管桥用于放款':
    'This is the collateral deposit address of the lending platform, not your own. Its custody bridge uses the funds for the loan',
  '比特币转出后无法撤回,请核对收款地址': 'Sent bitcoin cannot be taken back. Check the recipient',

  // What a page is told. Sites look for the word "rejected".
  '钱包正在处理上一个签名，请稍候': 'The wallet is busy with another signature. Please wait',
  用户拒绝: 'The user rejected the request',
  用户拒绝连接: 'The user rejected the connection',
  请先创建钱包: 'Create a wallet first',
  该操作暂不支持: 'This action is not supported yet',
  这个应用需要的网络暂不支持: 'The network this app needs is not supported yet',
  '为了资金安全，该签名方式已禁用': 'This way of signing is disabled to keep your funds safe',
  当前版本暂不支持该签名方式: 'This version does not support this way of signing yet',
  附言: 'Memo',
  投票: 'Vote',
  部署合约: 'Deploy contract',
  '这笔交易预计会失败,不会有任何效果': 'This transaction is expected to fail and would do nothing',
  '这个网站一再请求,已暂时忽略。刷新页面后它可以再次请求。':
    'This site keeps asking and is ignored for now. It may ask again once you reload the page.',
  '这个网站一再请求,一分钟内会被忽略': 'This site keeps asking and is ignored for a minute',
  '这个网站只能在手机 App 中连接钱包': 'This site works with the wallet only in the phone app',
  '通过 WalletConnect 连接,网址由对方填写,无法核实':
    'Connected through WalletConnect. The site named its own address, which cannot be checked.',
  '这个钱包只能逐笔发送交易,不能把它们合成一笔':
    'This wallet sends transactions one by one and cannot join them into one',
  这组交易已经发送过: 'These transactions were already sent',
  找不到这组交易: 'These transactions are not known',
  '{count} 笔交易中已成功 {done} 笔': '{done} of {count} transactions succeeded',
  签名无效: 'The signature is not valid',
  '旧格式签名,不限定网站和网络,在别处也可能有效':
    'A signature in the old form. It names no site and no network, so it may count elsewhere too',
  '这是挂单:签名后,别人可以按其中的价格拿走你的资产':
    'An order: once you sign, others can take your assets at its price',
}
