/*
 * Holds the Chinese texts of the feed and looks up their English versions. A text without an entry
 * in the table comes back in Chinese.
 */
import { en as english } from '../../src/i18n/tables/english'

/** What a newcomer finds in the feed, newest first. */
export const announcements = [
  '欢迎来到 Zelvian 社交。在这里看看大家在买什么、聊什么,也可以分享你自己的交易观点。',
  '你的成交默认只有自己能看到。想展示实盘,可以在「编辑资料」里公开持仓和盈亏,或在发布动态时关联一笔成交。',
  '小心骗局:官方不会私信索要助记词、私钥或恢复码。遇到可疑的人或内容,请拉黑并举报。',
  '关注聪明钱频道和交易者,他们有新动作时会第一时间提醒你。跟单前请自己做好研究。',
]

export function inLanguage(text: string, lang: 'zh' | 'en'): string {
  return (lang === 'en' && Object.hasOwn(english, text) && english[text]) || text
}
