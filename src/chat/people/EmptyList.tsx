import { ActivityIndicator } from 'react-native'
import { useT } from '../../i18n/i18n'
import { FeedNote } from '../../social/feed/FeedNote'
import { theme } from '../../ui/theme'
import type { Load } from '../../ui/useLoad'

type Props = {
  status: Load<unknown>['status']
  /** Source text for when there is really nothing. */
  text: string
  onRetry?: () => void
}

/** Stands in a list that shows nothing, and says why. */
export function EmptyList({ status, text, onRetry }: Props) {
  const t = useT()
  if (status === 'loading') {
    return <ActivityIndicator color={theme.color.primary} style={{ paddingVertical: 64 }} />
  }
  if (status === 'failed') {
    return <FeedNote text={t('加载失败,请检查网络后重试')} action={t('重试')} onPress={onRetry} />
  }
  return <FeedNote text={t(text)} />
}
