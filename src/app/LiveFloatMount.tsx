import { useEffect, useEffectEvent, useLayoutEffect, useSyncExternalStore } from 'react'
import { useT } from '../i18n/i18n'
import { exitRoom } from '../live/exitRoom'
import { LiveFloat, type PillPlace } from '../live/LiveFloat'
import { SharedScreenCover } from '../live/media/screen/SharedScreenCover'
import { savedRoom } from '../live/savedRoom'
import { useIsCurrentRoom, useLive } from '../live/useLive'
import { useVoiceNews } from '../live/voice/useVoiceNews'
import { navigationRef } from '../navigation/navigationRef'
import type { RouteParams } from '../navigation/routes'
import { useAppLock } from '../platform/useAppLock'
import { showMessage } from '../ui/dialogs'
import { toast } from '../ui/toast'

/**
 * Shows the current live room as a floating pill on all other screens, and a message when the room ends.
 * The room's own screen closes by itself.
 */
export function LiveFloatMount({ routeName }: { routeName?: string }) {
  const t = useT()
  const room = useLive((live) => live.room)
  const online = useLive((live) => live.online)
  const endMessage = useLive(({ ended, kicked }) =>
    kicked ? '你已被移出该房间' : ended ? '直播已结束' : null,
  )
  const sharingScreen = useLive((live) => live.isScreenOpen)
  const isInFront = useIsCurrentRoom(useRoomInFront())

  useLayoutEffect(() => useAppLock.setState({ sharingScreen }), [sharingScreen])
  useReturn(routeName === 'LiveRoom')
  useVoiceNews(isInFront)

  const finish = useEffectEvent((message: string) => {
    useLive.getState().disposeSession()
    if (isInFront) void showMessage(t(message))
    else toast(t(message), 3000)
  })
  useEffect(() => {
    if (endMessage) finish(endMessage)
  }, [endMessage])

  const place = positionOn(routeName)
  return (
    <>
      {room && !isInFront && (
        <LiveFloat
          key={place}
          room={room}
          online={online}
          place={place}
          onOpen={() => openRoom(room.code)}
          onExit={() => void exitRoom()}
        />
      )}
      <SharedScreenCover />
    </>
  )
}

/** Screens with a text field or the main button at the bottom. The pill is placed above it. */
const WITH_FIELD = ['ChatRoom', 'PostDetail', 'SignalDetail', 'Send']

function positionOn(routeName = ''): PillPlace {
  if (showsTab()) return routeName === 'trade' ? 'trade' : 'tab'
  return WITH_FIELD.includes(routeName) ? 'overField' : 'screen'
}

/** Returns the code of the room whose screen is visible. The user may be in another room. */
const useRoomInFront = () =>
  useSyncExternalStore(
    (onChange) => navigationRef.addListener('state', onChange),
    () => {
      const route = navigationRef.isReady() ? navigationRef.getCurrentRoute() : undefined
      const params = route?.params as Partial<RouteParams['LiveRoom']> | undefined
      return route?.name === 'LiveRoom' ? params?.code : undefined
    },
  )

function showsTab(): boolean {
  const stack = navigationRef.isReady() ? navigationRef.getRootState() : null
  return !stack || stack.routes[stack.index]?.name === 'Tabs'
}

function openRoom(code: string) {
  if (navigationRef.isReady()) navigationRef.navigate('LiveRoom', { code }, { pop: true })
}

async function rejoin(code: string) {
  await useLive.getState().rejoinRoom(code)
  savedRoom.write(useLive.getState().room?.code ?? null)
}

/** Rejoins the current room after the browser reloads the page, unless a link opens another room. */
function useReturn(isEntering: boolean) {
  useEffect(() => {
    const code = savedRoom.read()
    const { room } = useLive.getState()
    if (room) savedRoom.write(room.code)
    else if (code && !isEntering) void rejoin(code)
    return useLive.subscribe(({ room }, before) => {
      if (room?.code !== before.room?.code) savedRoom.write(room?.code ?? null)
    })
  }, [])
}
