export const packets: Record<string, string> = {
  // Cards
  '恭喜发财,大吉大利': 'Wishing you luck and prosperity',
  红包准备中: 'Getting ready',
  领取红包: 'Open red packet',
  红包已领完: 'All claimed',
  红包未生效: 'Not active',
  已领取: 'Claimed',
  登录后领取红包: 'Sign in to open the red packet',

  // Opening one
  开: 'Open',
  关注发红包的人: 'follow the sender',
  加入指定的群: 'join a group',
  红包已被领完: 'All shares have been claimed',
  '红包还在准备中,请稍后': 'This red packet is not ready yet. Try again shortly.',
  '该群需要审批,申请通过后才能领取': 'The group has to approve you before you can claim a share.',
  申请加入并领取: 'Ask to join and claim',
  需要先加入指定的群才能领取: 'Join the group to claim a share.',
  加入并领取: 'Join and claim',
  需要先关注发红包的人才能领取: 'Follow the sender to claim a share.',
  关注并领取: 'Follow and claim',
  不能领取这个红包: 'You cannot claim this red packet',
  手气最佳: 'Best luck',
  恭喜你抢到: 'You got',
  '已存入「我的红包」,可随时提取到钱包':
    'It is in My red packets. Withdraw it to your wallet any time.',
  看大家手气: "See everyone's luck",
  去提取: 'Withdraw',
  '等待 {name} 领取': 'Waiting for {name}',
  对方: 'your friend',
  '在这个网络上,每位领取的人提取时约需 {usd} 网络费':
    'On this network, withdrawing costs each friend a fee of about {usd}.',
  钱包余额可能不足: 'Your wallet may not hold enough',
  链接: 'Link',
  '链接红包没有加载出来,请下拉再试':
    'Red packet links could not be loaded. Pull down to try again.',
  '{name} 领到了红包': '{name} claimed a share',
  '红包已到账,对方现在可以领取了': 'Your payment has arrived. Your friend can open it now.',
  '{time} 截止': 'Ends {time}',
  '你的红包里还有约 {usd}。请先结束进行中的红包并提取余额,再删除账号。':
    'Your red packets still hold about {usd}. End the open ones and withdraw the balance before you delete the account.',
  '你的红包里还有钱,请先结束进行中的红包并提取余额,再删除账号。':
    'Your red packets still hold money. End the open ones and withdraw the balance before you delete the account.',
  '你的链接红包里还有钱。红包结束后,剩余的钱会自动退回钱包,转出后再删除账号。':
    'Your red packets by link still hold money. When they end, what is left returns to your wallet. Move it out before you delete the account.',
  '接收 {c}': 'Receive {c}',
  '用其他网络的钱换 {c}': 'Get {c} with money on another network',
  已提取到钱包: 'Withdrawn to your wallet',
  收到的红包: 'Received red packets',
  '在聊天、动态和直播中抢到的,可提取到钱包': 'From chats, posts and live rooms, ready to withdraw',
  查看领取详情: 'See who claimed',

  // Everybody's share
  红包详情: 'Red packet details',
  还没有人领取: 'Nobody has claimed a share yet',
  已领: 'Claimed',
  '已退回 {a}': '{a} returned',
  '{a} 已退回「我的红包」': '{a} is back in My red packets.',
  '我抢到 {a}': 'You got {a}',

  // Sending one
  单个金额: 'Amount each',
  总金额: 'Total amount',
  个数: 'Shares',
  合计: 'Total',
  祝福语: 'Greeting',
  '领取条件(可选)': 'To claim, people must (optional)',
  需关注我: 'Follow me',
  需加入本群: 'Join this group',
  '红包由平台代管。未领完的会在到期后退回你的「我的红包」。':
    'We hold the red packet for you. What nobody claims returns to My red packets when it expires.',
  关注我: 'follow me',
  加入本群: 'join this group',
  '转账需要少量 {c} 作为网络费(由你的钱包支付)': 'Your wallet pays a small network fee in {c}.',
  '{n} 个红包': '{n} shares',
  确认并发送: 'Confirm and send',
  返回修改: 'Back to edit',
  你的钱包暂不支持红包支持的链: 'Your wallet has no address on the networks red packets use',
  '6 小时': '6 hours',
  '24 小时': '24 hours',
  '72 小时': '72 hours',
  '每个红包至少 {a}': 'At least {a} per share',
  '单个红包最多 {a}': 'At most {a} per red packet',
  '最多 {n} 个': 'At most {n} shares',

  // Paying for it
  请不要关闭本页面: 'Please keep this page open',
  '请在弹出的窗口中确认签名…': 'Confirm the signature in the window that opens…',
  '转账已广播,等待链上确认…': 'Transfer sent, waiting for confirmation…',
  红包已发出: 'Red packet sent',
  '红包已到账,发布动态后大家就能领取':
    'Your payment has arrived. Everyone can claim a share once you publish the post.',
  '红包已到账,大家现在可以领取了': 'Your payment has arrived. Everyone can claim a share now.',
  '转账已广播,链上确认比平时慢。确认到账后才能附加到动态,请稍后再查一次。':
    'Transfer sent, but confirmation takes longer than usual. The red packet can be added to your post once the payment arrives. Check again shortly.',
  '转账已广播,链上确认比平时慢。到账后红包会自动发出,你可以先关闭。':
    'Transfer sent, but confirmation takes longer than usual. The red packet is sent by itself once the payment arrives. You can close this page.',
  再查一次: 'Check again',
  '红包的收款地址和 App 认识的不一样,没有签名':
    'This app does not know the address that the red packet would be paid to. Nothing was signed.',
  '签名失败,红包未生效': 'Signing failed. The red packet was not sent.',
  '转账没有被识别,红包未生效。如果钱已转出,会在 30 分钟后自动处理':
    'Your transfer was not recognized, so the red packet is not active. If the money has left your wallet, this is settled automatically after 30 minutes.',

  // The red-packet wallet
  收到的: 'Received',
  发出的: 'Sent',
  '待提取(估值)': 'Ready to withdraw (estimate)',
  '部分币种暂无价格,未计入估值': 'Some tokens have no price and are not included',
  '还没有可提取的红包。去群里抢一个吧': 'Nothing to withdraw yet. Claim a red packet in a group.',
  '领取中 {a}': 'Withdrawing {a}',
  已冻结: 'Frozen',
  提取: 'Withdraw',
  继续提取: 'Continue',
  还没有收到过红包: 'You have not received any red packets yet',
  私聊: 'DM',
  待到账: 'Awaiting payment',
  已领完: 'All claimed',
  未生效: 'Not active',
  '已退回 {a},可在「余额」中提取': '{a} returned. Withdraw it under Balance.',
  提前结束: 'End now',
  提前结束红包: 'End this red packet?',
  '未被领取的部分会退回你的「我的红包」余额,已领取的不受影响。':
    'What nobody has claimed returns to your balance in My red packets. Claimed shares are not affected.',
  结束并退回: 'End and return',

  // Withdrawing
  提取到钱包: 'Withdraw to wallet',
  钱包地址加载失败: 'Wallet addresses could not be loaded',
  '当前钱包在这条链上还没有地址,请先切换到有该链地址的钱包':
    'This wallet has no address on this network. Switch to a wallet that has one.',
  收款钱包: 'Receiving wallet',
  当前钱包: 'Current wallet',
  '收款钱包的密钥不在这台手机上。30 分钟后,这笔钱会退回你的红包余额,可以提取到别的钱包。':
    'The keys of the receiving wallet are not on this phone. In 30 minutes the money is back in your red packet balance, and you can withdraw it to another wallet.',
  '密钥不在这台手机上,不能提取到这里': 'View only: its keys are not on this phone',
  '新钱包,满 24 小时后才能收款': 'New wallet: it can receive after 24 hours',
  '网络费约 {usd}': 'Network fee: about {usd}',
  '网络费约 {usd},会用掉这笔钱的一大半。余额会一直保留,可以攒多一些再提取。':
    'The network fee is about {usd}, more than half of this amount. The balance stays yours, so you can wait until there is more.',
  '提取需要你的钱包里有少量 {c} 作为网络费,由你自己支付;没有网络费就无法领取。':
    'You pay the network fee yourself, so your wallet needs a little {c}. Without it you cannot withdraw.',
  '凭证已生成,30 分钟内有效。点击后由你的钱包签名并支付网络费。':
    'Your voucher is ready and valid for 30 minutes. Your wallet signs it and pays the network fee.',
  签名并领取: 'Sign and withdraw',
  '正在提交交易…': 'Submitting the transaction…',
  重试提交: 'Submit again',
  '交易已发出,但提交给服务器失败。请检查网络后重试提交,不需要再次签名。':
    'The transaction was sent, but our service has not heard of it. Check your connection and submit it again. You do not need to sign again.',
  '{c} 不足以支付网络费,大约需要 {a} {c}。请先转入一些 {c} 再提取。':
    'Not enough {c} for the network fee: it takes about {a} {c}. Add some {c}, then withdraw.',
  '{c} 不足以支付网络费。请先转入一些 {c} 再提取。':
    'Not enough {c} for the network fee. Add some {c}, then withdraw.',
  '领取凭证 30 分钟内有效,充值后回到这里继续。':
    'Your voucher is valid for 30 minutes. Come back here after you have topped up.',
  '已充值,重试': 'I have topped up, try again',
  '这笔提取要领到 {a},请先切换到这个地址所在的钱包再继续。':
    'This withdrawal goes to {a}. Switch to the wallet with that address to continue.',
  '交易已广播,等待链上确认…': 'Transaction sent, waiting for confirmation…',
  查看链上交易: 'View on explorer',
  '可以关闭此窗口,确认后会自动到账':
    'You can close this window. The money arrives once the transaction is confirmed.',
  '交易还在确认中,请稍后回来查看。确认后会自动到账。':
    'The transaction is still being confirmed. Check back later; the money arrives by itself.',
  '金额较大,需要平台人工审核,通过后会通知你。审核期间金额已锁定。':
    'This is a large amount, so we review it first and let you know. It stays locked until then.',
  '上一笔提取交易在链上执行失败,红包余额没有变化,可以重新领取。':
    'The last withdrawal failed on-chain. Your balance has not changed, and you can try again.',
  '上一笔提取交易没有被网络打包,红包余额没有变化,可以重新领取。':
    'The network did not include the last withdrawal. Your balance has not changed, and you can try again.',
  '领取凭证已过期,金额已退回你的红包余额,可以重新提取。':
    'The voucher has expired. The amount is back in your red packet balance, and you can withdraw it again.',
  '这次提取没有完成,金额已退回你的红包余额,可以重新提取':
    'This withdrawal was not completed. The amount is back in your red packet balance, and you can withdraw it again.',
  '上一笔提取交易没有成功,可以重新领取。':
    'The last withdrawal did not succeed. You can try again.',

  // Refusals
  红包功能暂未开放: 'Red packets are not available yet',
  该场景的红包暂未开放: 'Red packets are not available here yet',
  拼手气红包暂未开放: 'Lucky draw red packets are not available yet',
  该币种暂未开放: 'This token is not available yet',
  你的账号已被限制使用红包功能: 'Your account cannot use red packets',
  红包个数不正确: 'Enter a valid number of shares',
  红包个数不能超过群人数: 'There cannot be more shares than group members',
  单个红包金额太小: 'The amount per share is too small',
  超过单个红包金额上限: 'The amount is over the limit for one red packet',
  有效期不正确: 'Choose another expiry',
  你在该链上还没有钱包地址: 'You have no wallet address on this network yet',
  今天发出的红包金额已达上限: 'You have reached the limit for red packets sent today',
  '还有红包在等待到账,请稍后再发':
    'Another red packet is still awaiting payment. Try again shortly.',
  你不在该群内: 'You are not in this group',
  该群已禁止成员发红包: 'Members of this group cannot send red packets',
  对方已将你拉黑或你已拉黑对方: 'One of you has blocked the other',
  请先进入直播间: 'Enter the room first',
  主播已关闭观众红包: 'The host has turned off audience red packets',
  当前场景不能发红包: 'Red packets cannot be sent here',
  只能指定你担任群主或管理员的群: 'Choose a group where you are the owner or an admin',
  只能要求关注你自己: 'You can only ask people to follow yourself',
  领取条件不正确: 'The claim conditions are not valid',
  你已经领过这个红包了: 'You already claimed this red packet',
  你不在这个红包的领取范围内: 'This red packet is not for you',
  需要先加入指定的群: 'Join the group first',
  需要先关注指定账号: 'Follow the account first',
  '账号注册时间太短,暂时不能领取这类红包':
    'Your account is too new to claim this kind of red packet',
  '账号存在风险,暂时不能领取': 'Your account is under review and cannot claim right now',
  今天领取的红包次数已达上限: 'You have reached the limit for red packets claimed today',
  这台设备已经领过这个红包了: 'This device already claimed this red packet',
  '操作太快了,请稍后': 'Too fast. Try again in a moment.',
  帖子已删除: 'The post has been deleted',
  红包不存在: 'This red packet does not exist',
  '附加的红包已经结束,请先移除它再发布':
    'The red packet of this post has ended. Remove it, then publish.',
  这不是你的红包: 'This is not your red packet',
  这笔转账已用于另一个红包: 'This transfer already paid for another red packet',
  交易哈希不正确: 'The transaction hash is not valid',
  红包状态不允许这个操作: 'This is not possible for the red packet any more',
  提取功能暂未开放: 'Withdrawals are not available yet',
  '该链的提取暂时维护中,请稍后再试':
    'Withdrawals on this network are under maintenance. Try again later.',
  领取服务未就绪: 'The withdrawal service is not ready',
  '领取服务繁忙,请稍后再试': 'The withdrawal service is busy. Try again later.',
  只能提取到你自己的钱包地址: 'You can only withdraw to your own wallet address',
  '新添加的钱包要满 24 小时才能收款,以防有人盗用你的账户。现在可以提取到原来的钱包;原来的钱包用不了就过 24 小时再来,余额会一直保留':
    'To protect you from theft, a newly added wallet can receive this money only after 24 hours. You can withdraw to an earlier wallet now. If you no longer have one, come back in 24 hours: the money stays here.',
  没有可提取的余额: 'There is no balance to withdraw',
  '你的红包余额已被冻结,请联系客服': 'Your red packet balance is frozen. Please contact support.',
  '服务繁忙,请稍后重试': 'The service is busy. Try again later.',
  参数不正确: 'Something in the request is not valid',
  '操作失败,请稍后重试': 'Something went wrong. Try again later.',
  '今天的免费代付已用完。明天再来提取就不用付网络费,这笔钱会一直保留。':
    "Today's free transfers are used up. Come back tomorrow and you pay no network fee. The money stays yours.",
}
