/**
 * Supplies English for the DApp catalogue, discovery, search, token approvals and WalletConnect
 * screens, keyed by the Chinese source text. The revoke texts follow a sequence: approve(0) sets
 * the allowance to zero, but only once the transaction is confirmed, so wording before that says
 * "Revoking" rather than revoked. The approvals summary names what it leaves out, such as
 * signature-only approvals; dropping that would make the list seem complete. Keys with and without
 * a final colon are separate entries, as with the transaction hash. "wants to connect to your
 * wallet" starts in lower case because it reads as the rest of a sentence whose subject comes
 * before it.
 */
export const dappScreens: Record<string, string> = {
  // Catalogue
  万事皆可预测: 'Predict anything',
  高速链上永续: 'Fast on-chain perps',
  去中心化永续: 'Decentralized perps',
  '订单簿永续 DEX': 'Order-book perps DEX',
  最大去中心化交易所: 'The largest decentralized exchange',
  'BNB 链头部 DEX': 'Leading DEX on BNB Chain',
  'Solana 聚合交易': 'Aggregated trading on Solana',
  借贷协议龙头: 'Leading lending protocol',
  'ETH 流动性质押': 'Liquid staking for ETH',
  稳定币兑换: 'Stablecoin swaps',
  收益率交易: 'Yield trading',
  '合成美元 USDe': 'Synthetic dollar USDe',
  '链上美债 / RWA': 'On-chain Treasuries / RWA',
  '最大 NFT 市场': 'The largest NFT marketplace',
  '专业 NFT 交易': 'NFT trading for pros',
  'AI Agent 平台': 'AI agent platform',

  // Discover
  精选: 'Featured',
  '探索 Web3': 'Explore Web3',
  '在内置浏览器中打开 DApp': 'Open DApps in the built-in browser',
  '搜索 DApp 或输入网址': 'Search DApps or enter a URL',
  打开: 'Open',
  '没找到匹配的 DApp': 'No matching DApps',
  '还没有收藏的 DApp': 'No favorite DApps yet',
  只看收藏: 'Favorites only',
  '收藏 {name}': 'Add {name} to favorites',
  最近访问: 'Recently visited',
  清除: 'Clear',

  // Search
  搜索: 'Search',
  '搜索代币 / 合约地址 / DApp 网址': 'Token / contract / DApp URL',
  打开网址: 'Open',
  '没找到匹配的代币或 DApp': 'No matching tokens or DApps',
  '输入代币符号、合约地址,或 DApp 网址': 'Enter a token, a contract address or a DApp URL',
  流动性: 'Liquidity',

  // Approvals
  '查询并撤销 ERC20 代币授权(allowance)。撤销会发起一笔 approve(0) 交易,需 Face ID 确认。':
    'See which apps can spend your tokens, and stop them. Revoking sends a small transaction that you confirm with Face ID.',
  代币合约地址: 'Token contract address',
  '授权对象 spender 地址': 'Spender address',
  '已知合约:': 'Known contract: ',
  查询授权额度: 'Check allowance',
  当前授权额度: 'Current allowance',
  无限授权: 'Unlimited',
  '这个地址目前没有使用你这个代币的权限,无需撤销。':
    "This address can't spend this token, so there's nothing to revoke.",
  '撤销授权(approve 0)': 'Revoke',
  '撤销已发出,正在等待上链确认': 'Revoking. Waiting for confirmation…',
  正在生效的授权: 'Active approvals',
  没有找到仍然有效的授权: 'No active approvals found',
  '已查看这个钱包在 {networks} 上给出的代币和 NFT 授权。仓位控制权、借款额度,以及只靠签名或经由其他合约给出的授权不在其中。':
    "We checked all token and NFT approvals from this wallet on {networks}. This doesn't include control of positions, borrowing limits, or approvals you gave only by signing or through other contracts.",
  '有些交易暂时无法查看,这里可能缺少仍然有效的授权':
    "We can't check some transactions right now, so some active approvals may be missing",
  地址格式不正确: "This address isn't valid",
  '钱包未派生 EVM 地址': 'This wallet has no EVM address',
  这个地址上没有代币合约: "There's no token contract at this address",
  查询失败: "Couldn't check the allowance",
  已发起撤销: 'Revoking',
  交易哈希: 'Tx hash',
  '交易哈希:': 'Tx hash:',
  上链确认后授权即清零: 'It takes effect once the transaction is confirmed',
  撤销失败: "Couldn't revoke",

  // WalletConnect
  '连接 dApp': 'Connect a dApp',
  '在网页 dApp 上选择 WalletConnect,扫描其二维码即可连接。':
    "Choose WalletConnect on the dApp's website, then scan its QR code.",
  扫码连接: 'Scan to connect',
  粘贴链接: 'Paste link',
  '扫描 WalletConnect 二维码': 'Scan a WalletConnect QR code',
  '不是 WalletConnect 二维码': 'Not a WalletConnect QR code',
  '请扫描 dApp 上的 WalletConnect 二维码(wc: 开头)。':
    'Scan the WalletConnect QR code in the dApp. It starts with wc:',
  剪贴板是空的: 'Your clipboard is empty',
  '不是 WalletConnect 链接': 'Not a WalletConnect link',
  '请先在 dApp 上复制 WalletConnect 链接(wc: 开头)。':
    'Copy the WalletConnect link in the dApp first. It starts with wc:',
  '正在连接 dApp…': 'Connecting to the dApp…',
  请求连接你的钱包: 'wants to connect to your wallet',
  授权地址: 'This dApp will see',
  连接: 'Connect',
  '连接后,dApp 发起的每笔签名 / 交易都需你用 Face ID 确认。':
    "Once connected, you'll confirm every signature and transaction with Face ID.",
  已连接: 'Connected',
  '已连接的 dApp': 'Connected dApps',
  断开: 'Disconnect',
  '在 dApp 中选择 WalletConnect,扫码即可连接':
    'Choose WalletConnect in a dApp and scan the code to connect',
}
