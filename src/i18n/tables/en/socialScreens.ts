/**
 * Gives the English for profile, privacy and post-writing texts, keyed by the exact Chinese text.
 * Short keys depend on where they stand: 关注后 becomes "Followers" and 不接收 becomes "Nobody" because
 * they answer "Who can message me", and 不公开 becomes "None" as an answer to "Holdings and trades
 * others see". The areas are later merged into one flat table, so a key has one English wording
 * for the whole app; a screen that needs another sense needs a different Chinese key. Names in
 * braces stay the same on both sides: with {n} as 3, '进行中的交易: {n}' reads "Open trades: 3".
 */
export const socialScreens: Record<string, string> = {
  动态详情: 'Post',

  个人主页: 'Profile',
  我的主页: 'My profile',
  '进行中的交易: {n}': 'Open trades: {n}',
  '昵称不能以 @ 开头': 'A name cannot begin with @.',
  '名字不能冒充 Zelvian 官方': "This name looks like Zelvian's own. Choose another.",
  '图片太大,请换一张小一些的': 'This picture is too large. Choose a smaller one.',
  代币数: 'Tokens',
  '对方的成交未公开,公开后才会提醒你':
    'Their trades are private. You will hear of them once they are public.',
  草稿已保存: 'Draft saved',
  已发布: 'Published',
  登录后查看个人主页: 'Sign in to see your profile',
  '还没有简介,点右上角编辑资料介绍一下自己。':
    'No bio yet. Tap the pencil at the top to introduce yourself.',
  已关注: 'Following',
  成交提醒: 'Trade alerts',
  无法私聊: 'Cannot message',
  '对方仅接收好友/关注的私信': 'They accept messages only from friends or followers',
  已成为好友: 'You are now friends',
  你们已是好友: 'You are already friends',
  好友请求已发送: 'Friend request sent',

  资产总值: 'Total assets',
  对方未公开资产: 'This user keeps their assets private',
  已实现盈亏: 'Realized PnL',
  交易概览: 'Trading overview',
  对方已隐藏盈亏: 'This user keeps their PnL private',
  对方已隐藏持仓: 'This user keeps their holdings private',
  对方未公开成交: 'This user keeps their trades private',
  '除了你写过动态的成交,仅自己可见。可在编辑资料中公开持仓和成交。':
    'Only you can see this, except trades you wrote about. To share holdings and trades, edit your profile.',
  '还没有持仓,开始交易后这里会展示你的仓位。':
    'No positions yet. They appear here once you start trading.',
  均价: 'Avg. price',

  我的二维码名片: 'My QR card',
  徽章墙: 'Badge wall',
  关注交易者: 'Traders to follow',
  聪明钱频道: 'Smart Money channels',
  提醒: 'Alerts',

  还没有关注任何人: 'Not following anyone yet',
  还没有粉丝: 'No followers yet',

  更换头像: 'Change picture',
  '上传中…': 'Uploading…',
  '无法访问相册,请在系统设置中允许访问照片':
    'Cannot open your photos. Allow access in the system settings.',
  用户名: 'Username',
  '唯一用户名,别人可凭它找到你;小写字母 / 数字 / 下划线,3–32 位':
    'Others can find you by it. Lowercase letters, digits and underscores, 3–32 characters.',
  显示名: 'Display name',
  简介: 'Bio',
  '介绍一下你自己…': 'Tell others about yourself…',
  隐私: 'Privacy',
  私信权限: 'Who can message me',
  所有人: 'Everyone',
  关注后: 'Followers',
  加好友后: 'Friends',
  不接收: 'Nobody',
  盈亏展示: 'PnL others see',
  仅百分比: 'Percent only',
  显示金额: 'Amounts',
  隐藏: 'Hidden',
  持仓可见性: 'Holdings and trades others see',
  不公开: 'None',
  仅币种: 'Tokens only',
  含数量: 'Amounts too',
  '发布后,这笔成交会一直公开,以后改隐私设置也不变。':
    'Once published, this trade stays public, whatever you choose later in your privacy settings.',
  '公开的成交能在链上查到,从而找到你的地址和全部资产。':
    'Public trades can be found on the chain, and with them your address and all it holds.',
  公开链上地址: 'Show my on-chain address',

  '说点什么…(可选)': 'Say something… (optional)',
  '分享你的想法 / 交易观点…': 'Share your thoughts or trading views…',
  '关联一笔成交(可选)': 'Link a trade (optional)',
  '关联你的一笔成交,别人能看到你的真实买卖':
    'Link one of your trades so that others see what you really bought or sold',
  '别人会看到:{trade}': 'Others will see: {trade}',
  更换: 'Change',
  移除: 'Remove',
  附加红包: 'Add a red packet',
  选择一笔成交: 'Choose a trade',
  你还没有可关联的成交: 'You have no trades to link yet',
}
