/*
 * Leaves the current room, but asks a host first and then ends the room, offering a retry when
 * that fails.
 */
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
  const t = useT()
  const askToEnd = useAskToEnd()

  async function end(code?: string) {
    // A falsy result opens the alert, whose retry calls `end` again with the same code.
    if (await useLive.getState().endRoom(code)) return
    Alert.alert(t('直播可能还没有结束'), t('没有连上服务器,其他人可能还在房间里等你。'), [
      { text: t('关闭'), style: 'cancel' },
      { text: t('重试'), onPress: () => void end(code) },
    ])
  }

  return () => {
    // Read at the press, so a role changed since rendering counts.
    const { myRole, room } = useLive.getState()
    if (myRole === 'host') askToEnd(() => void end(room?.code))
    else leave()
  }
}
