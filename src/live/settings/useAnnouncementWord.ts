import { useI18n, useT } from '../../i18n/i18n'

/** What a room's announcement is called. English has another word for those of the inbox. */
export function useAnnouncementWord(): string {
  const t = useT()
  const isEnglish = useI18n(({ lang }) => lang === 'en')
  return t(isEnglish ? '群公告' : '公告')
}
