/** The frame of the app: start-up, tabs, links, push, updates, inbox, photo access. */
export const app: Record<string, string> = {
  '行情 ›': 'Chart ›',
  全部已读: 'Mark all read',
  登录后查看通知: 'Sign in to see your notifications',
  '邀请好友一起用 Vexley': 'Invite friends to use Vexley',
  '没有相册访问权限,请在系统设置里允许 Zelvian 访问照片':
    "We can't see your photos. Allow Zelvian to access them in your phone's settings",

  首页: 'Home',
  社交: 'Social',
  交易: 'Trade',
  发现: 'Discover',
  结束直播: 'End live',
  结束后所有人将离开房间: 'Everyone will leave the room',
  '这个页面没有打开,请检查网络后重试。':
    "This screen couldn't open. Check your connection and try again.",
  '网络已断开,显示的是上次的数据': "You're offline. Showing saved data",
  服务已结束你这次登录: "You've been signed out",
  '请重新登录。如果登录不了,请先导出私钥:钱包里的资产仍然是你的。':
    "Sign in again. If that doesn't work, export your private keys first. What's in your wallets is still yours.",
  导出私钥: 'Export private keys',
  重新登录: 'Sign in again',
  '重试中…': 'Retrying…',

  发现新版本: 'New version available',
  '建议更新到最新版本以获得更好的体验与安全修复。':
    'Get the latest improvements and security fixes.',
  立即更新: 'Update now',
  '当前版本过旧,需更新后继续使用': 'This version is too old. Update to keep using the app',
  以后再说: 'Not now',
  新版本已准备好: 'New version ready',
  '本次更新包含重要修复,重启后生效,大约需要几秒钟。':
    'This update has important fixes. Restarting takes a few seconds.',
  立即重启: 'Restart now',

  消息: 'Messages',
  消息中心: 'Notifications',
  互动: 'Interactions',
  安全: 'Security',
  公告: 'News',
  今天: 'Today',
  昨天: 'Yesterday',
  暂无消息: 'No notifications yet',
  还没有交易消息: 'No transaction alerts yet',
  没有安全提醒: 'No security alerts',
  暂无公告: 'No news yet',
  还没有互动消息: 'No interactions yet',
  不是我本人操作: "This wasn't me",

  扫描收款地址: 'Scan recipient address',
  相册: 'Photos',
  需要相册权限: 'Photo access needed',
  请在系统设置里开启相册访问: "Allow access to your photos in your phone's settings",
  未识别: 'Nothing found',
  图片中未发现二维码: "We couldn't find a QR code in this picture",
  需要摄像头权限: 'Camera access needed',
  '摄像头权限已被拒绝,请在系统设置中开启': "Allow camera access in your phone's settings",
  授权摄像头: 'Allow camera',
  去设置: 'Open settings',

  已授权的照片: 'Allowed photos',
  管理: 'Manage',
  '你仅授权了部分照片,这里只会显示这些。点「管理」可增减授权范围。':
    "You've only allowed access to some photos. Tap Manage to change which ones.",
  '照片读取失败,请重试': "Couldn't load photos. Try again",
  暂无可显示的照片: 'No photos to show',
  选择照片: 'Choose photos',
  '加载更多失败,点此重试': "Couldn't load more. Tap to try again",

  登录后进入直播间: 'Sign in to join the live room',
  '房间里的人会看到你进来。': 'Everyone in the room will see you join.',
  交易通知: 'Transaction alerts',
  推送管理: 'Push notifications',
  系统通知已关闭: 'System notifications are off',
  '到账、转出等钱包通知也收不到。点这里去系统设置打开,再在下面按需关掉不想要的类别。':
    "You won't get wallet alerts either. Tap here to turn on notifications in your phone's settings, then turn off the ones you don't want below.",
  始终推送: 'Always on',
  钱包与安全: 'Wallet and security',
  '到账、转出、红包和返佣到账、登录验证。这些关乎你的资产,不能关闭。':
    "Payments, red packets, rewards and sign-ins. These keep your money safe, so they're always on.",
  始终开启: 'Always on',
  可选推送: 'Optional',
  '登录后可以分别设置每一类推送。': 'Sign in to choose each kind of notification.',
  聊天消息: 'Chat messages',
  '私聊和群聊的新消息、@我': 'New messages in chats and groups, and mentions',
  好友与群: 'Friends and groups',
  '好友申请、通过好友、入群申请': 'Friend requests, new friends, requests to join',
  '关注的人开播、预约的直播开始':
    'When people you follow go live, and rooms you set a reminder for',
  社交互动: 'Social activity',
  '关注、点赞、评论、转发': 'Follows, likes, comments, reposts',
  动态与聪明钱: 'Feed and smart money',
  '官方动态、聪明钱信号、关注的人交易提醒':
    'Official posts, smart-money signals, and trades by people you follow',
  行情提醒: 'Price alerts',
  你设置的价格预警: 'The price alerts you set',
  '设置没有保存成功,请检查网络后重试': "We couldn't save this. Check your connection and try again",
  '关掉某一类后,这一类既不会推送,也不会出现在消息中心。设置跟随账号,换手机也有效。':
    "You won't get the notifications you turn off, on any of your phones.",
}
