import { useNavigation } from '@react-navigation/native'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { useBusy } from '../../ui/useBusy'
import { useLive } from '../useLive'

/** Starts one of the user's scheduled rooms and opens it. `onFail` should reload the schedules. */
export function useStartSchedule(onFail: () => void) {
  const t = useT()
  const { navigate } = useNavigation()
  const { run } = useBusy()
  return (id: number) =>
    void run(async () => {
      const { code, error } = await useLive.getState().startSchedule(id)
      if (code) return navigate('LiveRoom', { code })
      void showMessage(t('开播失败,请重试'), error && t(error))
      onFail()
    })
}
