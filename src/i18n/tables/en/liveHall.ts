/*
 * Holds the English text for finding, creating, scheduling, running and sharing live rooms, keyed
 * by the Chinese text. The entries follow a room's life, from the hall and the creation form to
 * the settings of a running room and the ways to forward it. Some sentences send the reader to a
 * button or tab by its English label: "Tap Go live at the top right" and "start it under Live,
 * Upcoming" repeat labels held here and in the live table. Renaming such a label means rewording
 * those sentences as well.
 */
import type { TranslationTable } from '../../i18n'

/**
 * Placeholders have the same names in key and value: with a = 3 and b = 1, the forwarding result
 * reads "3 forwarded, 1 failed". The DApp limit comes in through {n}, but the 8 mic seats and the
 * 1 minute of notice are written into the text, so a change to either number has to be made in
 * both the key and the value. Separate keys may share one English value, as 纯听电台 and 纯听 do with
 * "Listen only", so the English can't serve to identify an entry.
 */
export const liveHall: TranslationTable = {
  // The hall
  搜索房号或房名: 'Search room ID or title',
  '没有匹配的直播间,换个房间号或标题试试': 'No matching rooms. Try another room ID or title.',
  '暂无直播,点右上角开播': 'Nobody is live. Tap Go live at the top right.',
  预告: 'Upcoming',
  人预约: 'interested',
  提醒我: 'Remind me',
  已预约: 'Reminder set',
  '开播失败,请重试': "Couldn't go live",

  // My lives
  我的预约: 'Scheduled',
  '暂无预约,去预约一场直播': 'Nothing scheduled yet',
  历史直播: 'Past lives',
  还没有已结束的直播: 'No past lives yet',
  取消预约: 'Cancel this live',
  '确定取消这场预约?': 'Cancel this scheduled live?',
  时长: 'Duration',
  累计参与: 'Joined',
  公屏消息: 'Messages',
  被领: 'Claimed',

  // A new room
  开始直播: 'Go live',
  直播标题: 'Title',
  '例如:今晚聊聊本轮行情': "e.g. Tonight: let's talk about the market",
  '简介(选填)': 'Introduction (optional)',
  介绍一下这场直播的主题: 'What is this live about?',
  '公告(选填)': 'Announcement (optional)',
  进房置顶提示: 'Everyone who enters sees it at the top',
  发言模式: 'Speaking',
  举手审批: 'Raise hand',
  自由上麦: 'Open mic',
  纯听电台: 'Listen only',
  谁能进: 'Who can join',
  私密: 'Private',
  口令: 'Passcode',
  '私密房不在大厅展示,仅凭房号/链接进入。':
    'Private rooms are not listed. People join with the room ID or the link.',
  设置进房口令: 'Set a passcode',
  '关联群聊(选填)': 'Linked group (optional)',
  关联群聊: 'Linked group',
  选择一个你管理的群: 'Choose a group you manage',
  你还没有管理的群: "You don't manage any groups yet",
  只能关联你是群主或管理员的群: 'You can only link a group you own or administer',
  '开播后群里会收到直播卡片,并在群顶部置顶显示,下播自动消失。':
    'The group gets a card, and the live stays at the top of its chat until it ends.',
  同步发一条动态: 'Also share a post',
  '关注你的人会在动态里看到你正在直播。':
    'Your followers will see in their feed that you are live.',
  '私密和口令房不会发动态。': 'Private and passcode rooms are not posted.',
  '开播后你是房主,最多 8 个麦位。': 'You will be the host. There are up to 8 mic seats.',
  立即开播: 'Go live now',
  请输入直播标题: 'Enter a title',
  请设置房间口令: 'Set a passcode for the room',

  // Scheduling
  '预约开播(稍后再播)': 'Schedule for later',
  确认预约: 'Schedule',
  预约时间: 'Starts',
  '1小时后': 'In 1 hour',
  '3小时后': 'In 3 hours',
  明天20点: 'Tomorrow 8 PM',
  自定义: 'Custom',
  选择开播时间: 'Choose a start time',
  日期: 'Date',
  明天: 'Tomorrow',
  请选择预约时间: 'Choose a start time first',
  '预约时间需在 1 分钟之后': 'Choose a time at least 1 minute from now',
  '预约失败,请重试': "Couldn't schedule the live. Please try again.",
  预约成功: 'Scheduled',
  '到点在「直播·预告」里开播': 'When it is time, start it under Live, Upcoming.',

  // Settings of a running room
  直播设置: 'Live settings',
  更换背景图: 'Change background',
  从相册选择: 'Choose from photos',
  保存公告: 'Save announcement',
  纯听: 'Listen only',
  '纯听电台:仅主持可发言,听众全程静音。': 'Only the hosts can speak. Everyone else listens.',
  直播时长: 'Time limit',
  不限时: 'No limit',
  '将于 {time} 自动结束': 'Ends automatically at {time}',
  挂币行情: 'Pinned tokens',
  清空挂币: 'Clear pinned tokens',
  '移除本房所有挂的行情代币?': 'Remove every pinned token from this room?',
  '已挂 {n} 个': '{n} added',
  被移出的用户: 'Removed users',

  // What a room is linked to
  '观众可一键加入社群,也能转发给朋友。挂上后社群里会收到本场直播卡片,并在群顶部置顶显示。':
    'Viewers can join the community with one tap or forward it. The community gets a card, and the live stays at the top of its chat.',
  '你还没有管理的群,先去社群里建一个吧': "You don't manage any groups yet. Create one first.",
  挂上: 'Link',
  '观众点一下就能在内置浏览器打开。最多 {n} 个。':
    'Viewers open them with one tap in the built-in browser. Up to {n}.',
  '添加自定义 DApp': 'Add a custom DApp',
  '名字(选填)': 'Name (optional)',
  '最多挂 {n} 个 DApp': 'Up to {n} DApps',
  '常用 DApp': 'Popular DApps',
  '链接需以 https:// 开头': 'The link must start with https://',

  // Telling others
  分享直播: 'Share live',
  转发到我的群: 'Forward to my groups',
  转发社群: 'Forward community',
  转发社群到: 'Forward community to',
  转发直播到: 'Forward live to',
  你还没有加入其他群: "You haven't joined any other groups",
  '已转发 {a} 个,{b} 个失败': '{a} forwarded, {b} failed',
  '我正在 Zelvian 直播间,快来一起聊': "I'm in a Zelvian live room. Come and chat!",

  '手慢了,红包已被抢光': 'Too late, it has all been claimed',
  直播公告: 'Announcement',
}
