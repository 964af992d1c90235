/** What an online service says in Chinese, and the local one never does. */
export const onlineService: Record<string, string> = {
  '红包已过期。': 'This red packet has expired.',
  任务未配置目标群: 'This task has no target group set up',
  'Jupiter quote 失败': "Couldn't get a quote",
  'GoPlus 不支持该链': "Security check isn't available on this chain",
  '缺少 walletId': 'Missing wallet ID.',
  账号不存在: 'Account not found.',
  需要登录: 'Please sign in',
  会话已过期: 'Your session has expired',
  广播失败: "We couldn't send this transaction",
  '缺少 btcAddress': 'Missing BTC address.',
  'keyshare 不存在': 'Key share not found.',
  '名称需 1-40 字符': 'The name must be 1–40 characters.',
  '未检测到转发。转发指定推文后(用你填写的 X 账号)再点验证。':
    'No repost found. Repost the post with the X account you entered, then tap Verify.',
  '请先打开 Zelvian App 并登录后再试': 'Open the Zelvian app and sign in first, then try again',
  '本红包仅限首次领取的新用户,你已经领过 Vexley 红包啦。':
    "This red packet is for people who've never claimed one. You've already claimed a Zelvian red packet.",
  '你已经领取过这个红包。': "You've already claimed this red packet.",
  '红包已被抢完。': 'This red packet is all gone.',
  '红包已结束或未激活。': "This red packet has ended or hasn't started yet.",
  '领取失败,请稍后重试。': "Couldn't claim. Try again later.",
  '当前红包发放较多,请稍后再试。': "We're busy with red packets right now. Try again later.",
  '该入池转账已被其他红包使用,请勿重复使用同一笔转账。':
    "You've already used this payment for another red packet. Each one needs its own.",
  '该 X 账号已被其他用户用于本活动,无法重复使用。':
    'Someone else already used this X account for this campaign.',
  '请先完成 X(推特)关注验证。': 'First verify that you follow them on X.',
  '请先完成 Telegram 群验证。': "First verify that you're in the Telegram group.",
  'Telegram 身份无效。': "We couldn't verify you with Telegram.",
  '未检测到注册,请用你在 App 里的钱包地址完成注册后再点验证。':
    "We can't find your registration. Sign up with your wallet address from the app, then tap Verify again.",
  '未找到你的 EVM 钱包地址,请先在 App 创建钱包。':
    'You have no EVM wallet address yet. Create a wallet in the app first.',
  '任务未配置目标 Discord 服务器': 'This task has no Discord server set up',
  'Discord 核验暂未配置': "We can't check Discord yet",
  转发核验暂未配置: "We can't check reposts yet",
  入群核验暂未配置: "We can't check group members yet",
  '核验服务繁忙,请稍后重试。': "We can't check this right now. Try again later.",
  'RPC URL 不合法': "This RPC URL isn't valid",
  'RPC 地址不被允许': "You can't use this RPC address",
  '未返回有效 chainId': "This network didn't send a valid chain ID",
  'Jupiter build 失败': "Couldn't prepare the swap. Try again",
  '下单服务暂时不可用,请稍后重试': "You can't place orders right now. Try again later",
  '行情服务暂时不可用,请稍后重试': "We can't load market data right now. Try again later",
  '能量/带宽委托未全部成功': "We couldn't cover all the energy and bandwidth",
  'TRX 代付仅支持 USDT': 'On TRON, we only cover the fee for USDT',
  '未在链上核实到向平台地址的稳定币充值,请确认交易已确认后重试':
    "We can't find your stablecoin payment. Make sure it's confirmed, then try again",
  '该地址已被其它账号使用,无法导入':
    "Another account already uses this address, so you can't import it",
  '账户未设置恢复码,无法导出(请先在「设置 - 备份恢复码」完成备份)':
    "You don't have a recovery code yet, so you can't export anything. Get one in Settings > Back Up Recovery Code first",
  '你输入的恢复码与账户登记的恢复码不一致,请核对后重试(如换过恢复码,请用最新的那串)。':
    "This isn't your account's recovery code. Check it and try again. If you changed it, use the newest one.",
  登录验证失败: "We couldn't verify your sign-in",
  '签名授权已过期,请重新发起': 'This took too long. Please start again',
  '会话已过期,请重新验证': 'Your session has expired. Please verify again',
  无效token: "You've been signed out. Please sign in again",
  'Telegram 登录已过期,请重新登录。': 'Your Telegram sign-in has expired. Sign in again.',
  '链接只支持 https': 'Only https links work',
  'allowance 查询失败': "We couldn't check the approval",
  识别失败: "We can't find a network at this address. Check the RPC URL.",
}
