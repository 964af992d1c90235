import { useT } from '../i18n/i18n'
import { Alert } from '../platform/alert'
import { useLive } from './useLive'

/** A host who leaves ends the room for everybody, and is asked before. */
export function useAskToEnd() {
  const t = useT()
  return (end: () => void, stay?: () => void) =>
    Alert.alert(t('结束直播'), t('结束后所有人将离开房间'), [
      { text: t('取消'), style: 'cancel', onPress: stay },
      { text: t('结束直播'), style: 'destructive', onPress: end },
    ])
}

export function useExitRoom(leave: () => void = () => void useLive.getState().leaveRoom()) {
  const askToEnd = useAskToEnd()
  return () => {
    const { myRole, endRoom } = useLive.getState()
    if (myRole === 'host') askToEnd(() => void endRoom())
    else leave()
  }
}
