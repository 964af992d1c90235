/*
 * Supplies the English wording for the social feed: its tabs, empty states, community suggestions,
 * live-room banners, post cards, shared results, comments and report reasons. The Chinese source
 * text is itself the key, so one entry carries both languages. The import is type-only and is
 * erased on compilation, so this module loads nothing from i18n at run time.
 */
import type { TranslationTable } from '../../i18n'

/**
 * Keys match character for character, so editing the Chinese on a screen means editing it here
 * too. Quotes are needed where a key has punctuation or spaces or starts with a digit, as in '7天'.
 * The value 'listening' is a lowercase fragment, not a sentence.
 */
export const feed: TranslationTable = {
  // The tab
  排行: 'Rankings',
  发布: 'Publish',
  发动态: 'Write a post',
  分享观点或交易: 'Share a view or a trade',
  开直播: 'Go live',
  敬请期待: 'Coming soon',
  发起群聊: 'Start a group',
  建一个社群: 'Build a community',
  加好友: 'Add friend',
  搜索或扫码添加: 'By search or QR code',
  '7天': '7D',
  '30天': '30D',
  还没有收益榜数据: 'No rankings yet',
  有新动态: 'New posts',
  暂无动态: 'No posts yet',
  '关注感兴趣的人后,他们的动态会出现在这里': 'Posts by the people you follow will show up here',
  '关注聪明钱地址,这里就有他们的动作': 'Follow smart wallets to see their moves here',
  去发现感兴趣的人: 'Find people to follow',
  已全部看完: "You're all caught up",
  '加载失败,请检查网络后重试': "Couldn't load. Check your connection and try again.",

  // Communities
  还没有聊天: 'No chats yet',
  '加入一个社群,认识聊币的朋友': 'Join a community and meet people who talk crypto',
  官方社群: 'Official communities',
  热门社群: 'Popular communities',
  推荐社群: 'Suggested communities',
  暂无推荐社群: 'No communities to suggest yet',
  加入: 'Join',
  '加入中…': 'Joining…',
  已申请: 'Request sent',
  请稍后重试: 'Please try again later',

  // Live rooms
  正在直播: 'Live now',
  '正在直播 · 点击进入': 'Live now · Tap to enter',
  进入收听: 'Tap to listen',
  人在听: 'listening',

  // Posts, signals and trades
  官方: 'Official',
  观点: 'Opinion',
  点赞: 'Like',
  评论: 'Comments',
  分享: 'Share',
  聪明钱信号: 'Smart-money signal',
  原内容已过期: 'The original is no longer available',
  写笔记: 'Write a note',
  查看交易: 'View trade',
  跟单: 'Copy trade',
  谨慎: 'Caution',
  最佳交易: 'Best Trade',
  已隐藏: 'Hidden',

  // Sharing a result
  社交交易: 'Social trading',
  累计已实现盈亏: 'Total realized PnL',
  本笔盈亏: 'PnL of this trade',
  分享战报: 'Share my results',
  '生成图片失败,请重试': "Couldn't create the picture. Please try again.",

  // Comments and moderation
  还没有评论: 'No comments yet',
  '写评论…': 'Write a comment…',
  拉黑作者: 'Block author',
  已拉黑: 'Blocked',
  开一个语音房间: 'Open a voice room',
  '垃圾信息 / 广告': 'Spam or ads',
  '诈骗 / 欺诈': 'Scam or fraud',
  '辱骂 / 骚扰': 'Abuse or harassment',
  '违法 / 违规内容': 'Illegal or forbidden content',
}
