import { useT } from '../../i18n/i18n'
import { toast } from '../../ui/toast'

/** Says so when the service refuses what was asked of it. */
export function useAttempt() {
  const t = useT()
  return async (answer: Promise<boolean>) => {
    if (!(await answer)) toast(t('操作失败,请重试'))
  }
}
