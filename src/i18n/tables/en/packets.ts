/**
 * Words the whole life of a red packet, from sending, funding and claiming to withdrawal and
 * refusals. Entries may repeat a placeholder, so substitution must fill every occurrence: with c =
 * TRX and a = 5, the fee warning reads "Not enough TRX for the network fee. You need about 5 TRX.
 * Add some TRX, then withdraw." Withdrawal messages must stay distinct because they say where the
 * money is: an expired one is back in the balance, while a failed submission is already out and
 * needs no second signature. The 30 minutes and 24 hours are literal text, so changing them means
 * editing keys and values.
 */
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
  '红包还在准备中,请稍后': "This red packet isn't ready yet. Try again shortly.",
  '该群需要审批,申请通过后才能领取': 'The group has to approve you before you can claim.',
  申请加入并领取: 'Ask to join and claim',
  需要先加入指定的群才能领取: 'Join the group to claim.',
  加入并领取: 'Join and claim',
  需要先关注发红包的人才能领取: 'Follow the sender to claim.',
  关注并领取: 'Follow and claim',
  不能领取这个红包: "You can't claim this red packet",
  手气最佳: 'Luckiest',
  恭喜你抢到: 'You got',
  '已存入「我的红包」,可随时提取到钱包':
    "It's in My red packets. Withdraw it to your wallet any time.",
  看大家手气: 'See who got what',
  去提取: 'Withdraw',
  '等待 {name} 领取': 'Waiting for {name}',
  对方: 'your friend',
  '在这个网络上,每位领取的人提取时约需 {usd} 网络费':
    'On this network, each friend pays about {usd} to withdraw.',
  钱包余额可能不足: 'You may not have enough in your wallet',
  链接: 'Link',
  '部分红包没有加载出来,请下拉再试': "Some red packets didn't load. Pull down to try again.",
  '{name} 领到了红包': '{name} opened the red packet',
  '红包已到账,对方现在可以领取了': 'Your payment went through. Your friend can open it now.',
  '{time} 截止': 'Ends {time}',
  '你的红包里还有约 {usd}。请先结束进行中的红包并提取余额,再删除账号。':
    'You still have about {usd} in red packets. End the open ones and withdraw the rest before you delete your account.',
  '你的红包里还有钱,请先结束进行中的红包并提取余额,再删除账号。':
    'You still have money in red packets. End the open ones and withdraw the rest before you delete your account.',
  '你的链接红包里还有钱。红包结束后,剩余的钱会自动退回钱包,转出后再删除账号。':
    'You still have money in red packet links. When they end, the rest goes back to your wallet. Move it out, then delete your account.',
  '接收 {c}': 'Receive {c}',
  '用其他网络的钱换 {c}': 'Get {c} with money on another network',
  已提取到钱包: 'Withdrawn to your wallet',
  收到的红包: 'Received red packets',
  '在聊天、动态和直播中抢到的,可提取到钱包': 'From chats, posts and live rooms, ready to withdraw',
  查看领取详情: 'See who claimed',

  // Everybody's share
  红包详情: 'Red packet details',
  还没有人领取: 'Nobody has opened it yet',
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
    'We hold the money for you. What nobody claims goes back to My red packets when it expires.',
  关注我: 'follow me',
  加入本群: 'join this group',
  '转账需要少量 {c} 作为网络费(由你的钱包支付)': 'You pay a small network fee in {c}.',
  '{n} 个红包': '{n} shares',
  确认并发送: 'Confirm and send',
  返回修改: 'Back to edit',
  你的钱包暂不支持红包支持的链: 'Your wallet has no address on the networks we use for red packets',
  '6 小时': '6 hours',
  '24 小时': '24 hours',
  '72 小时': '72 hours',
  '每个红包至少 {a}': 'At least {a} per share',
  '单个红包最多 {a}': 'At most {a} per red packet',
  '最多 {n} 个': 'At most {n} shares',

  // Paying for it
  请不要关闭本页面: 'Please keep this page open',
  '请在弹出的窗口中确认签名…': 'Confirm the signature in the window that opens…',
  '转账已广播,等待链上确认…': 'Sent. Waiting for confirmation…',
  红包已发出: 'Red packet sent',
  '红包已到账,发布动态后大家就能领取':
    'Your payment went through. Everyone can claim once you publish the post.',
  '红包已到账,大家现在可以领取了': 'Your payment went through. Everyone can claim now.',
  '转账已广播,链上确认比平时慢。确认到账后才能附加到动态,请稍后再查一次。':
    'This is taking longer than usual. You can add the red packet to your post once your payment is confirmed. Check again shortly.',
  '转账已广播,链上确认比平时慢。到账后红包会自动发出,你可以先关闭。':
    "This is taking longer than usual. We'll send your red packet once your payment is confirmed. You can close this page.",
  再查一次: 'Check again',
  '红包的收款地址和 App 认识的不一样,没有签名':
    "We don't know the address you'd be paying, so we didn't sign this.",
  '签名失败,红包未生效': "Couldn't sign. Your red packet wasn't sent.",
  '转账没有被识别,红包未生效。如果钱已转出,会在 30 分钟后自动处理':
    "We couldn't match your payment, so your red packet didn't start. If the money left your wallet, we'll sort it out after 30 minutes.",

  // The red-packet wallet
  收到的: 'Received',
  发出的: 'Sent',
  '待提取(估值)': 'Ready to withdraw (estimate)',
  '部分币种暂无价格,未计入估值': "Some tokens have no price, so they aren't included",
  '还没有可提取的红包。去群里抢一个吧': 'Nothing to withdraw yet. Claim a red packet in a group.',
  '领取中 {a}': 'Withdrawing {a}',
  已冻结: 'Frozen',
  提取: 'Withdraw',
  继续提取: 'Continue',
  还没有收到过红包: "You haven't received any red packets yet",
  私聊: 'DM',
  待到账: 'Awaiting payment',
  已领完: 'All claimed',
  未生效: 'Not active',
  '已退回 {a},可在「余额」中提取': '{a} returned. Withdraw it under Balance.',
  提前结束: 'End now',
  提前结束红包: 'End this red packet?',
  '未被领取的部分会退回你的「我的红包」余额,已领取的不受影响。':
    'What nobody has claimed goes back to My red packets. Everyone keeps what they claimed.',
  结束并退回: 'End and return',

  // Withdrawing
  提取到钱包: 'Withdraw to wallet',
  钱包地址加载失败: "Couldn't load your wallet addresses",
  '当前钱包在这条链上还没有地址,请先切换到有该链地址的钱包':
    'This wallet has no address on this network. Switch to one that does.',
  收款钱包: 'Receiving wallet',
  当前钱包: 'Current wallet',
  '收款钱包的密钥不在这台手机上。30 分钟后,这笔钱会退回你的红包余额,可以提取到别的钱包。':
    "The receiving wallet's keys aren't on this phone. In 30 minutes, the money is back in your red packet balance, and you can withdraw it to another wallet.",
  '密钥不在这台手机上,不能提取到这里': "View only: its keys aren't on this phone",
  '新钱包,满 24 小时后才能收款': 'New wallet: it can receive after 24 hours',
  '网络费约 {usd}': 'Network fee: about {usd}',
  '网络费约 {usd},会用掉这笔钱的一大半。余额会一直保留,可以攒多一些再提取。':
    'The network fee is about {usd}, more than half of this amount. You can wait until you have more. Your money stays here.',
  '提取需要你的钱包里有少量 {c} 作为网络费,由你自己支付;没有网络费就无法领取。':
    'You pay the network fee, so you need a little {c} in your wallet to withdraw.',
  '凭证已生成,30 分钟内有效。点击后由你的钱包签名并支付网络费。':
    'Your withdrawal is ready. Confirm it within 30 minutes.',
  签名并领取: 'Sign and withdraw',
  '正在提交交易…': 'Submitting the transaction…',
  重试提交: 'Submit again',
  '交易已发出,但提交给服务器失败。请检查网络后重试提交,不需要再次签名。':
    "Your transaction is out, but we haven't heard about it. Check your connection and submit it again. You don't need to sign again.",
  '{c} 不足以支付网络费,大约需要 {a} {c}。请先转入一些 {c} 再提取。':
    'Not enough {c} for the network fee. You need about {a} {c}. Add some {c}, then withdraw.',
  '{c} 不足以支付网络费。请先转入一些 {c} 再提取。':
    'Not enough {c} for the network fee. Add some {c}, then withdraw.',
  '领取凭证 30 分钟内有效,充值后回到这里继续。':
    'Your withdrawal stays ready for 30 minutes. Come back here after you top up.',
  '已充值,重试': "I've topped up, try again",
  '这笔提取要领到 {a},请先切换到这个地址所在的钱包再继续。':
    'This money goes to {a}. Switch to the wallet with that address to continue.',
  '交易已广播,等待链上确认…': 'Sent. Waiting for confirmation…',
  查看链上交易: 'View on explorer',
  '可以关闭此窗口,确认后会自动到账':
    "You can close this window. The money arrives once it's confirmed.",
  '交易还在确认中,请稍后回来查看。确认后会自动到账。':
    'Still confirming. Check back later. The money arrives on its own.',
  '金额较大,需要平台人工审核,通过后会通知你。审核期间金额已锁定。':
    "This is a large amount, so we need to review it. We'll let you know when it's done. Until then, it's locked.",
  '上一笔提取交易在链上执行失败,红包余额没有变化,可以重新领取。':
    'Your last withdrawal failed. You still have your money and can try again.',
  '上一笔提取交易没有被网络打包,红包余额没有变化,可以重新领取。':
    "The network didn't pick up your last withdrawal. You still have your money and can try again.",
  '领取凭证已过期,金额已退回你的红包余额,可以重新提取。':
    'This withdrawal expired. The money is back in your red packet balance, so you can withdraw it again.',
  '这次提取没有完成,金额已退回你的红包余额,可以重新提取':
    "This withdrawal didn't go through. The money is back in your red packet balance, so you can withdraw it again.",
  '上一笔提取交易没有成功,可以重新领取。':
    "Your last withdrawal didn't go through. You can try again.",

  // Refusals
  红包功能暂未开放: "Red packets aren't available yet",
  该场景的红包暂未开放: "Red packets aren't available here yet",
  拼手气红包暂未开放: "Lucky draw red packets aren't available yet",
  该币种暂未开放: "This token isn't available yet",
  你的账号已被限制使用红包功能: "Your account can't use red packets",
  红包个数不正确: 'Enter a valid number of shares',
  红包个数不能超过群人数: "You can't have more shares than group members",
  单个红包金额太小: 'The amount per share is too small',
  超过单个红包金额上限: "That's over the limit for one red packet",
  有效期不正确: 'Choose another time limit',
  你在该链上还没有钱包地址: "You don't have an address on this network yet",
  今天发出的红包金额已达上限: "You've reached today's limit for sending red packets",
  '还有红包在等待到账,请稍后再发':
    'You have another red packet waiting for payment. Try again shortly.',
  你不在该群内: "You're not in this group",
  该群已禁止成员发红包: "You can't send red packets in this group",
  对方已将你拉黑或你已拉黑对方: 'One of you has blocked the other',
  请先进入直播间: 'Enter the room first',
  主播已关闭观众红包: 'The host has turned off audience red packets',
  当前场景不能发红包: "You can't send red packets here",
  只能指定你担任群主或管理员的群: 'Choose a group where you are the owner or an admin',
  只能要求关注你自己: 'You can only ask people to follow you',
  领取条件不正确: "These conditions don't work",
  你已经领过这个红包了: "You've already claimed this red packet",
  你不在这个红包的领取范围内: "This red packet isn't for you",
  需要先加入指定的群: 'Join the group first',
  需要先关注指定账号: 'Follow the account first',
  '账号注册时间太短,暂时不能领取这类红包': 'Your account is too new to claim this red packet',
  '账号存在风险,暂时不能领取': "We're reviewing your account, so you can't claim right now",
  今天领取的红包次数已达上限: "You've reached today's limit for claiming red packets",
  这台设备已经领过这个红包了: 'Someone already claimed this red packet on this device',
  '操作太快了,请稍后': 'Too fast. Try again in a moment.',
  帖子已删除: 'This post was deleted',
  红包不存在: "This red packet doesn't exist",
  '附加的红包已经结束,请先移除它再发布':
    'The red packet in this post has ended. Remove it, then publish.',
  这不是你的红包: "This isn't your red packet",
  这笔转账已用于另一个红包: "You've already used this payment for another red packet",
  交易哈希不正确: "This transaction hash isn't valid",
  红包状态不允许这个操作: "You can't do this with this red packet anymore",
  提取功能暂未开放: "You can't withdraw yet",
  '该链的提取暂时维护中,请稍后再试':
    "You can't withdraw on this network right now. Try again later.",
  领取服务未就绪: "You can't withdraw right now",
  '领取服务繁忙,请稍后再试': "We're busy with withdrawals right now. Try again later.",
  只能提取到你自己的钱包地址: 'You can only withdraw to your own wallet address',
  '新添加的钱包要满 24 小时才能收款,以防有人盗用你的账户。现在可以提取到原来的钱包;原来的钱包用不了就过 24 小时再来,余额会一直保留':
    'To keep your money safe, new wallets can only receive it after 24 hours. Withdraw to an older wallet, or come back in 24 hours. Your money stays here.',
  没有可提取的余额: 'You have nothing to withdraw',
  '你的红包余额已被冻结,请联系客服':
    "We've frozen your red packet balance. Please contact support.",
  '服务繁忙,请稍后重试': "We're busy right now. Try again later.",
  参数不正确: "Something's wrong with this request",
  '操作失败,请稍后重试': 'Something went wrong. Try again later.',
  '今天的免费代付已用完。明天再来提取就不用付网络费,这笔钱会一直保留。':
    "You've used today's free payments. Come back tomorrow to withdraw with no network fee. Your money stays here.",
}
