/**
 * Pairs the Chinese text of short social labels with their English wording.
 */
export const social: Record<string, string> = {
  原帖: 'Post',
  动态: 'Feed',
  发布动态: 'New Post',
  关注: 'Following',
  关注的人: 'Following',
  加关注: 'Follow',
  粉丝: 'Followers',
  聪明钱: 'Smart Money',
  转发: 'Repost',
  推荐: 'Recommend',
  为你推荐: 'For you',
  '在 Zelvian 上跟单交易': 'Copy-trade on Zelvian',
}
