/** What an online service says in Chinese, and the local one never does. */
export const onlineService: Record<string, string> = {
  '红包已过期。': 'This red packet has expired.',
  任务未配置目标群: 'This task has no target group set up',
  'Jupiter quote 失败': "Couldn't get a quote",
  'GoPlus 不支持该链': "Security check isn't available on this chain",
  '缺少 walletId': 'Missing wallet ID.',
  'keyshare 不存在': 'Key share not found.',
  '名称需 1-40 字符': 'The name must be 1–40 characters.',
  '未检测到转发。转发指定推文后(用你填写的 X 账号)再点验证。':
    'No repost found. Repost the post with the X account you entered, then tap Verify.',
  '请先打开 Zelvian App 并登录后再试': 'Open the Zelvian app and sign in first, then try again',
  '本红包仅限首次领取的新用户,你已经领过 Vexley 红包啦。':
    'This red packet is for people who have never claimed one. You have already claimed a Vexley red packet.',
  '你已经领取过这个红包。': 'You have already claimed this red packet.',
  '红包已被抢完。': 'This red packet is all gone.',
  '红包已结束或未激活。': 'This red packet has ended or is not active yet.',
  '领取失败,请稍后重试。': 'Claiming did not work. Try again later.',
  '当前红包发放较多,请稍后再试。':
    'Many red packets are being paid out right now. Try again later.',
  '该入池转账已被其他红包使用,请勿重复使用同一笔转账。':
    'Another red packet already uses this funding transfer. One transfer cannot fund two.',
  '该 X 账号已被其他用户用于本活动,无法重复使用。':
    'Somebody else already used this X account for this campaign.',
  '请先完成 X(推特)关注验证。': 'First confirm that you follow the account on X (Twitter).',
  '请先完成 Telegram 群验证。': 'First confirm that you are in the Telegram group.',
  'Telegram 身份无效。': 'Telegram did not confirm who you are.',
  '未检测到注册,请用你在 App 里的钱包地址完成注册后再点验证。':
    'No registration found. Register with your wallet address from the app, then tap Verify again.',
  '未找到你的 EVM 钱包地址,请先在 App 创建钱包。':
    'You have no EVM wallet address yet. Create a wallet in the app first.',
  '任务未配置目标 Discord 服务器': 'This task has no Discord server set up',
  'Discord 核验暂未配置': 'Checking Discord is not available yet',
  转发核验暂未配置: 'Checking reposts is not available yet',
  入群核验暂未配置: 'Checking group membership is not available yet',
  '核验服务繁忙,请稍后重试。': 'The check is busy right now. Try again later.',
  'RPC URL 不合法': 'This RPC URL is not valid',
  'RPC 地址不被允许': 'This RPC address is not allowed',
  '未返回有效 chainId': 'The network did not answer with a valid chain ID',
  'Jupiter build 失败': 'The swap could not be prepared. Try again',
  '下单服务暂时不可用,请稍后重试': 'Orders cannot be placed right now. Try again later',
  '行情服务暂时不可用,请稍后重试': 'Market data is not available right now. Try again later',
  '能量/带宽委托未全部成功': 'Not all of the energy and bandwidth could be delegated',
  'TRX 代付仅支持 USDT': 'On TRON, only USDT transfers can be sponsored',
  '未在链上核实到向平台地址的稳定币充值,请确认交易已确认后重试':
    'No stablecoin deposit to our address was found on the chain. Make sure the transaction is confirmed, then try again',
  '该地址已被其它账号使用,无法导入':
    'Another account already uses this address, so it cannot be imported',
  '账户未设置恢复码,无法导出(请先在「设置 - 备份恢复码」完成备份)':
    'This account has no recovery code yet, so nothing can be exported. First back one up in Settings > Back Up Recovery Code',
  '你输入的恢复码与账户登记的恢复码不一致,请核对后重试(如换过恢复码,请用最新的那串)。':
    'This is not the recovery code of your account. Check it and try again. If you have changed it, use the newest one.',
  登录验证失败: 'Your sign-in could not be verified',
  '签名授权已过期,请重新发起': 'The permission to sign has expired. Start again',
  '会话已过期,请重新验证': 'Your session has expired. Verify again',
  无效token: 'Your session is not valid. Sign in again',
  'Telegram 登录已过期,请重新登录。': 'Your Telegram sign-in has expired. Sign in again.',
  '链接只支持 https': 'Only https links work',
  'allowance 查询失败': 'The token approval could not be checked',
  识别失败: 'No network answers at this address. Check the RPC URL.',
}
