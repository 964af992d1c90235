/*
 * Awaits an action and turns both false and a rejection into a toast, so callers can drop the
 * promise.
 */
import { useT } from '../../i18n/i18n'
import { humanError } from '../../ui/humanError'
import { toast } from '../../ui/toast'

/** Shows the reason if an action fails. */
export function useAttempt() {
  const t = useT()
  return async (action: Promise<boolean>) => {
    try {
      if (!(await action)) toast(t('操作失败,请重试'))
    } catch (error) {
      toast(humanError(error), 3000)
    }
  }
}
