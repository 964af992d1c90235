/**
 * Carries the English for key handling, signing, dApp connections and repeated payments, keyed by
 * Chinese text. The wording must keep outcomes apart, because people decide from it whether to pay
 * again: "Nothing was signed" differs from "may still go through". Three warnings about an earlier
 * payment to this address open alike and split on whether it may still arrive, has arrived, or was
 * shown as failed but arrived. Names in braces can change order: the {to} warning starts with
 * {time} in Chinese but with {amount} in English. The 0.00089 SOL minimum is also written into a
 * wallet text, so change them together.
 */
export const workers: Record<string, string> = {
  // Keys and accounts
  不支持签名这种内容: "We can't sign this kind of content",
  '二维码已失效,请重新生成': "This QR code doesn't work anymore. Please create a new one.",
  '二维码已过期,请重新生成': 'This QR code has expired. Please create a new one.',
  '地址验证已过期,请重试': 'The address check has expired. Please try again.',
  '密钥已经发送过,请重新生成二维码': 'You already sent these keys. Please create a new QR code.',
  找不到这个钱包: 'Wallet not found',
  没有可保存的地址: "There's no address to save",
  '确认操作,请验证指纹或人脸': 'Confirm with your fingerprint or face',
  '你的恢复码还没有抄下,验证后显示':
    "You haven't written down your recovery code yet. Verify to see it",
  '等待太久,已停止签名,请重试': "This took too long, so we didn't sign it. Please try again.",
  '服务的答复有误,没有签名': 'Something went wrong on our side. Nothing was signed.',
  '这条兑换路线太长,放不下安全检查,没有签名。请换一个代币,或分两步兑换。':
    "This swap is too complex for our safety check, so we didn't sign it. Choose another token, or swap in two steps.",
  '签名数据有误,没有签名': 'Something was wrong with the data. Nothing was signed.',
  '签名时多次收到错误数据,为保护资产,这个钱包的 EVM、波场和 bc1q 地址已停止签名。请用恢复码导出私钥,作为私钥钱包导入,再把资产转到新钱包。':
    "We got wrong data several times while signing. To protect your money, this wallet's EVM, Tron and bc1q addresses no longer sign. Export your private keys with your recovery code, import them as a private-key wallet, then move your money to a new wallet.",
  这台设备没有这个钱包的密钥: "This wallet's keys aren't on this device",
  '这台手机上有另一个钱包占用了编号,请重试':
    'Another wallet on this phone has the same number. Please try again.',
  '服务给出的密钥与钱包地址不符,没有导出':
    "This key doesn't match your wallet's addresses, so we didn't export it.",
  '这台手机不认识账号现在的恢复码。请先用恢复码找回钱包,或更换恢复码。':
    "This phone doesn't know your current recovery code. Restore your wallets with it first, or replace it.",
  '请更新 App 后重试': 'Please update the app and try again',
  '请退出登录,再用邮箱验证码重新登录': 'Please log out and sign in again with an email code',
  '签名已中断,请重试': 'Signing was interrupted. Please try again.',
  '签名未完成,请重试': "Signing didn't finish. Please try again.",
  '请在 App 内打开': 'Please open this in the app',
  请输入钱包名称: 'Enter a wallet name',
  这个账号已经有另一个恢复码: 'You already have another recovery code',
  这个账号还没有恢复码: "You don't have a recovery code yet",
  这个钱包不能加入私钥: "You can't add private keys to this wallet",
  这个钱包还没有恢复码: 'This wallet has no recovery code yet',
  这台手机上没有可发送的钱包密钥: 'There are no wallet keys to send on this phone',
  '连不上服务,请检查网络后重试': "We can't connect. Check your internet and try again.",
  '通行密钥无效,请重试': "This passkey didn't work. Please try again.",
  '通行密钥验证失败,请重试': "We couldn't verify your passkey. Please try again.",
  '钱包创建已中断,请重试': "We couldn't finish creating your wallet. Please try again.",
  '钱包备份无效,请重试': "Something's wrong with this wallet backup. Please try again.",

  // Transactions
  'WalletConnect 链接无效,请在 dApp 上刷新二维码后重试':
    "This WalletConnect link doesn't work. Refresh the QR code in the dApp and try again.",
  不支持该网络: "We don't support this network",
  不支持该请求: "We don't support this request",
  交易数据无法识别: "We can't read this transaction",
  '合约调用未通过,请检查后重试': 'The contract rejected this. Please check it and try again.',
  '找不到这个藏品,请刷新后重试': "We can't find this NFT. Please refresh and try again.",
  '收款地址有误,请核对每个字符':
    "There's a typo in the recipient's address. Please check every character.",
  收款地址格式不正确: "The recipient's address isn't valid",
  无限额度授权: 'Unlimited approval',
  本设备没有该地址的私钥: "This address's private key isn't on this device",
  本设备没有该钱包的私钥: "This wallet's private keys aren't on this device",
  '没有收到 dApp 的连接请求,请在 dApp 上刷新二维码后重试':
    "We didn't hear from the dApp. Refresh its QR code and try again.",
  '没有收到节点的答复,请先查看交易记录,再决定是否重试':
    "The network didn't answer. Check your history before you try again",
  '私钥钱包不支持 WalletConnect,请先切换到其他钱包':
    "Private-key wallets can't use WalletConnect. Switch to another wallet first.",
  缺少代币合约地址: 'The token contract address is missing',
  该地址类型暂不支持消息签名: "This type of address can't sign messages yet",
  该地址类型暂不支持转账: "This type of address can't send yet",
  该网络上没有这个代币: "This token doesn't exist on this network",
  '该钱包未派生 EVM 地址': 'This wallet has no EVM address',
  '该钱包未派生 SOL 地址': 'This wallet has no Solana address',
  '该钱包未派生 SUI 地址': 'This wallet has no Sui address',
  '请全部转出,或在地址里留下至少 0.00089 SOL':
    'Send everything, or leave at least 0.00089 SOL at the address.',
  请求的地址不是已连接的钱包: "This request is for an address you haven't connected",
  请选择至少一个地址: 'Choose at least one address',
  请重新连接钱包: 'Please connect the wallet again',
  '这不是一条消息,而是一笔交易,已拒绝签名':
    'This is a transaction, not a message, so it was not signed.',
  '这个 dApp 需要的网络或功能暂不支持': "This dApp needs a network or feature we don't support yet",
  这些地址不属于所选钱包: "These addresses don't belong to this wallet",
  '这是代币账户,请填写收款人的钱包地址':
    "This is a token account. Enter the recipient's wallet address.",
  '这笔交易的结果会和你确认的不一样,没有签名。请重新核对。':
    'This transaction would do something different from what you confirmed. Nothing was signed. Please check it again.',
  这笔交易不属于当前钱包: "This transaction isn't for this wallet",
  这笔交易不需要该钱包签名: "This transaction doesn't need this wallet's signature",
  这笔交易还缺少其他人的签名: 'Others still need to sign this transaction',
  '连不上 WalletConnect 服务,请稍后重试': "We can't reach WalletConnect. Please try again later.",
  '连不上区块链节点,请稍后重试': "We can't reach the blockchain. Please try again later.",
  '连接请求已失效,请重新扫码': 'This request has expired. Please scan again.',
  '金额太小,低于网络允许的最小值': "The amount is below the network's minimum",
  '金额太小,无法转账': 'The amount is too small to send',
  金额格式不正确: "This amount isn't valid",
  '钱包已切换,请重新扫码连接': 'You switched wallets. Please scan again to connect.',
  '节点属于另一个网络,没有签名':
    'We reached a different network than expected. Nothing was signed.',
  '代币信息前后不一致,没有签名':
    "This token's details don't match what you saw. Nothing was signed.",
  '网络费异常高,没有签名,请稍后重试':
    "The network fee is unusually high, so we didn't sign this. Please try again later.",
  '之前有一笔转账还没上链,这一笔成功后它也会到账。两笔都要付,请再确认一次。':
    'An earlier payment is still waiting and will go through with this one. Only confirm again if you want to pay both.',
  '上一笔还在等待上链,请先查看交易记录':
    'Your last transaction is still on its way. Check your history first.',
  '同样的付款之前已经签名,可能还会到账,即使记录里显示失败。继续的话,两笔都可能付出去。请先查看交易记录。':
    'You already signed this payment, and it may still go through, even if your history says it failed. If you continue, you may pay twice. Check your history first.',
  '手机的日期不对,这笔付款没有签名。请改正日期后再试。':
    "Your phone's date is wrong, so we didn't sign this payment. Correct the date, then try again.",
  '再付一次?': 'Pay again?',
  '你在 {time} 已经在这里发过同样的 {amount} 红包。继续的话,会再发一个。':
    "You already sent the same red packet of {amount} here at {time}. If you continue, you'll send another one.",
  '你在 {time} 为同样的红包付过 {amount},但红包没有生效。继续的话,会再付一次。':
    "You paid {amount} for the same red packet at {time}, but it didn't start. If you continue, you'll pay again.",
  '你在 {time} 已经向这个地址付过 {amount},可能还会到账。继续的话,两笔都会付出去。':
    "You paid {amount} to this address at {time}, and it may still arrive. If you continue, you'll pay twice.",
  '你在 {time} 已经向这个地址付过 {amount},并且已经到账。继续的话,两笔都会付出去。':
    "You paid {amount} to this address at {time}, and it arrived. If you continue, you'll pay twice.",
  '你在 {time} 向这个地址付的 {amount} 当时显示失败,其实已经到账。继续的话,两笔都会付出去。':
    "We told you that your {amount} to this address at {time} failed, but it did arrive. If you continue, you'll pay twice.",
  '你在 {time} 付给 {to} 的 {amount} 还没有到账,它在等这一笔。继续的话,两笔都会付出去。':
    "Your {amount} to {to} from {time} hasn't arrived yet. It's waiting for this payment. If you continue, you'll pay both.",
  '同样的交易在 {time} 已经签过名,可能已经完成。继续的话,会再做一次。':
    "You already signed the same transaction at {time}, and it may have gone through. If you continue, it'll happen again.",
}
