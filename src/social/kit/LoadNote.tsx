import { ApiError } from '../../api/ApiError'
import { useT } from '../../i18n/i18n'
import { Spinner } from '../../ui/ScreenFrame'
import type { Load } from '../../ui/useLoad'
import { FeedNote } from '../feed/FeedNote'

type Props = {
  load: Exclude<Load<unknown>, { status: 'ready' }>
  /** What to say when the service knows of no such thing. */
  missing?: string
  onRetry: () => void
}

/** Stands in for what is still on its way or did not come. */
export function LoadNote({ load, missing, onRetry }: Props) {
  const t = useT()
  if (load.status === 'loading') return <Spinner />
  const isMissing = load.error instanceof ApiError && load.error.status === 404
  if (missing && isMissing) return <FeedNote text={missing} />
  return <FeedNote text={t('加载失败,请检查网络后重试')} action={t('重试')} onPress={onRetry} />
}
