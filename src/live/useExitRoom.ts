import { useT } from '../i18n/i18n'
import { Alert } from '../platform/alert'
import { useLive } from './useLive'

/** Leaves the held room. A host ends it for everybody, and is asked before. */
export function useExitRoom(leave: () => void = useLive.getState().leaveRoom) {
  const t = useT()
  return () => {
    const { myRole, endRoom } = useLive.getState()
    if (myRole !== 'host') return leave()
    Alert.alert(t('结束直播'), t('结束后所有人将离开房间'), [
      { text: t('取消'), style: 'cancel' },
      { text: t('结束直播'), style: 'destructive', onPress: () => void endRoom() },
    ])
  }
}
