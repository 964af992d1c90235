import { useEffect } from 'react'
import { useT } from '../i18n/i18n'
import { LiveFloat } from '../live/LiveFloat'
import { useLive } from '../live/useLive'
import { Alert } from '../platform/alert'
import { navigationRef } from '../ui/navigationRef'
import { useTheme } from '../ui/theme'

/** Keeps a held live room in sight on every screen but its own. */
export function LiveFloatMount({ routeName }: { routeName?: string }) {
  const t = useT()
  const { color } = useTheme()
  const { room, online, myRole, ended, kicked, disposeSession, leaveRoom, endRoom } = useLive()
  const elsewhere = routeName !== 'LiveRoom'

  useEffect(() => {
    if (elsewhere && (ended || kicked)) disposeSession()
  }, [elsewhere, ended, kicked, disposeSession])

  if (!room || !elsewhere) return null

  const openRoom = () => {
    if (navigationRef.isReady()) {
      navigationRef.navigate('LiveRoom', { code: room.code }, { pop: true })
    }
  }

  const exitRoom = () => {
    if (myRole !== 'host') return void leaveRoom()
    Alert.alert(t('结束直播'), t('结束后所有人将离开房间'), [
      { text: t('取消'), style: 'cancel' },
      { text: t('结束直播'), style: 'destructive', onPress: () => void endRoom() },
    ])
  }

  return <LiveFloat {...{ room, online, t }} c={color} onOpen={openRoom} onExit={exitRoom} />
}
