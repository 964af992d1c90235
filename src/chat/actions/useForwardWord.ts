import { useI18n, useT } from '../../i18n/i18n'

/** Most languages have different words for passing on a message and a post. */
export function useForwardWord(): string {
  const t = useT()
  const isChinese = useI18n(({ lang }) => lang === 'zh' || lang === 'zht')
  return isChinese ? t('转发') : t('转发消息')
}
