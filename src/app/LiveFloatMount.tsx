import { useEffect, useEffectEvent } from 'react'
import { useAppLock } from '../account/lock/useAppLock'
import { useT } from '../i18n/i18n'
import { LiveFloat } from '../live/LiveFloat'
import { useExitRoom } from '../live/useExitRoom'
import { useLive } from '../live/useLive'
import { navigationRef } from '../navigation/navigationRef'
import { Alert } from '../platform/alert'
import { useTheme } from '../ui/theme'
import { toast } from '../ui/toast'

/**
 * Keeps a held live room in sight on every screen but its own, and says on any of them when the room
 * is over: its own screen then closes by itself.
 */
export function LiveFloatMount({ routeName }: { routeName?: string }) {
  const t = useT()
  const { color } = useTheme()
  const exit = useExitRoom()
  const room = useLive((live) => live.room)
  const online = useLive((live) => live.online)
  const over = useLive(({ ended, kicked }) =>
    kicked ? '你已被移出该房间' : ended ? '直播已结束' : null,
  )
  const sharingScreen = useLive((live) => live.myScreen !== null)
  const isElsewhere = routeName !== 'LiveRoom'

  useEffect(() => useAppLock.setState({ sharingScreen }), [sharingScreen])

  const finish = useEffectEvent((news: string) => {
    useLive.getState().disposeSession()
    if (isElsewhere) toast(t(news), 3000)
    else Alert.alert(t(news))
  })
  useEffect(() => {
    if (over) finish(over)
  }, [over])

  if (!room || !isElsewhere) return null

  const openRoom = () => {
    if (navigationRef.isReady()) {
      navigationRef.navigate('LiveRoom', { code: room.code }, { pop: true })
    }
  }
  return <LiveFloat {...{ room, online, t }} c={color} onOpen={openRoom} onExit={exit} />
}
