/**
 * Supplies English for friends, people search, direct-chat settings, the blocklist and sharing
 * into a chat, keyed by the Chinese source text. Names in braces are slots that must be spelled
 * the same in key and value: with n = 12 and code = 8801, the room line reads "12 listening · Room
 * 8801". The disappearing-message texts state two conditions, that a message has been read and
 * that the chat has been left, and warn that including earlier messages can't be undone. Keep
 * those conditions and warnings when shortening, since users decide from them. A missing key is no
 * type error, because the type accepts any string as a key.
 */
export const chatPeople: Record<string, string> = {
  // Friends
  新的朋友: 'Friend requests',
  暂无好友请求: 'No friend requests',
  已拒绝: 'Declined',
  没能通过这条申请: "Couldn't accept this request",
  没能拒绝这条申请: "Couldn't decline this request",
  发消息: 'Message',
  '还没有好友,去添加朋友吧': 'No friends yet — go add some',
  搜索群聊: 'Search groups',
  没有匹配的群聊: 'No matching groups',
  还没有群聊: 'No groups yet',
  // Finding people
  搜索用户名或昵称: 'Search username or name',
  搜索用户名或昵称来添加朋友: 'Search a username or name to add friends',
  没有找到相关用户: 'No users found',
  查看谁想加你为好友: 'See who wants to be your friend',
  扫描好友的二维码名片: "Scan a friend's QR code",
  让朋友扫码加你: 'Let friends scan it to add you',
  分享我的主页: 'Share my profile',
  把你的主页链接发给朋友: 'Send friends a link to your profile',
  自己: 'You',
  我关注的人: 'People you follow',
  '对方可能限制了私信,先加好友试试':
    'They may limit who can message them. Try adding them as a friend first.',
  '扫一扫上面的二维码,加我为好友': 'Scan this code to add me as a friend',
  复制名片链接: 'Copy profile link',
  // Search
  '搜索用户、群、直播间': 'Search users, groups, live rooms',
  '输入用户名、昵称、群名、群号或直播房号':
    'Enter a username, a name, a group name or code, or a room number',
  '搜索失败,请检查网络后重试': "Couldn't search. Check your connection and try again.",
  没有找到相关结果: 'No results',
  用户列表: 'Users',
  查看全部: 'View all',
  房号: 'Room',
  '{n} 人 · 房号 {code}': '{n} listening · Room {code}',
  清空: 'Clear',
  // Settings of a direct chat
  设置备注: 'Set a nickname',
  '备注名(仅自己可见)': 'Nickname (only you see it)',
  共同群聊: 'Groups in common',
  '把好友名片推荐给 TA': 'Send them contact cards',
  开启阅后即焚: 'Turn on disappearing messages',
  '开启后,离开会话时对方已看过的消息会被销毁。选择销毁范围:':
    "Messages disappear after you've read them and left the chat. Which messages should disappear?",
  '仅新消息(推荐)': 'New messages only (recommended)',
  包含历史消息: 'Earlier messages too',
  '确认销毁历史?': 'Delete earlier messages too?',
  '历史消息在双方看过后也会被销毁,不可恢复。':
    "Earlier messages also disappear once you've both read them. You can't undo this.",
  清空聊天记录: 'Clear chat history',
  '确定清空与对方的聊天记录?此操作不可恢复。':
    "Clear the history of this chat? You can't undo this.",
  投诉: 'Report',
  投诉原因: 'Why are you reporting?',
  加入黑名单: 'Add to blocklist',
  拉黑后对方将无法再给你发消息: "They won't be able to message you anymore",
  // Blocklist
  '黑名单中的用户无法给你发消息,你也不会收到对方的消息。':
    "People you block can't message you, and you won't get anything from them.",
  取消拉黑: 'Unblock',
  '取消拉黑后,对方将可以再次给你发消息。': 'They can message you again.',
  黑名单是空的: 'Your blocklist is empty',
  // Sharing into a chat
  分享到: 'Share to',
  '{n} 个文件': '{n} files',
  无可分享内容: 'Nothing to share',
  搜索聊天: 'Search chats',
  没有匹配的聊天: 'No matching chats',
  已分享到所选会话: 'Shared to the selected chats',
  分享未完成: "Couldn't share everything",
}
