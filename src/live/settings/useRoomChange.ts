import { Live, type LiveRoomChange } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { useLive } from '../useLive'

/** Changes a setting of the held room. Answers whether it was saved, and says so when it was not. */
export function useRoomChange() {
  const t = useT()
  return async (change: LiveRoomChange): Promise<boolean> => {
    const { room, refreshDetail } = useLive.getState()
    if (!room) return false
    try {
      await Live.update(room.code, change)
    } catch (error) {
      Alert.alert(t('保存失败'), humanError(error))
      return false
    }
    await refreshDetail()
    return true
  }
}
