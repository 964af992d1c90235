import type { SocialComment } from '../../api/social'
import type { LangCode } from '../../i18n/i18n'

/** The user's own comment, as it is listed until the service has it. */
export const pendingComment = (text: string, userId: number, lang: LangCode): SocialComment => ({
  id: -Date.now(),
  userId,
  handle: '',
  displayName: lang === 'en' ? 'Me' : '我', // not shown through the tables
  text,
  createdAt: new Date().toISOString(),
})
