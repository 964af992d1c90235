import { useEffect, useEffectEvent, useLayoutEffect } from 'react'
import { useSession } from '../account/session'
import { useT } from '../i18n/i18n'
import { heldRoom } from '../live/heldRoom'
import { LiveFloat } from '../live/LiveFloat'
import { SharedScreenCover } from '../live/media/screen/SharedScreenCover'
import { SpeakingNotice } from '../live/room/SpeakingNotice'
import { useExitRoom } from '../live/useExitRoom'
import { useLive } from '../live/useLive'
import { useBlockedVoices } from '../live/voice/useBlockedVoices'
import { useMicFailureAlert } from '../live/voice/useMicFailureAlert'
import { navigationRef } from '../navigation/navigationRef'
import { Alert } from '../platform/alert'
import { useAppLock } from '../platform/useAppLock'
import { toast } from '../ui/toast'

/**
 * Keeps a held live room in sight on every screen but its own, and says on any of them when the room
 * is over: its own screen then closes by itself.
 */
export function LiveFloatMount({ routeName }: { routeName?: string }) {
  const t = useT()
  const exit = useExitRoom()
  const room = useLive((live) => live.room)
  const online = useLive((live) => live.online)
  const over = useLive(({ ended, kicked }) =>
    kicked ? '你已被移出该房间' : ended ? '直播已结束' : null,
  )
  const sharingScreen = useLive((live) => live.isScreenOpen)
  const isElsewhere = routeName !== 'LiveRoom'

  useLayoutEffect(() => useAppLock.setState({ sharingScreen }), [sharingScreen])
  useReturn()
  useMicFailureAlert()
  useBlockedVoices()

  const finish = useEffectEvent((news: string) => {
    useLive.getState().disposeSession()
    if (isElsewhere) toast(t(news), 3000)
    else Alert.alert(t(news))
  })
  useEffect(() => {
    if (over) finish(over)
  }, [over])

  const place = !showsTab() ? 'screen' : routeName === 'trade' ? 'trade' : 'tab'
  return (
    <>
      {room && isElsewhere && (
        <LiveFloat
          key={place}
          room={room}
          online={online}
          place={place}
          onOpen={() => openRoom(room.code)}
          onExit={exit}
        />
      )}
      <SpeakingNotice />
      <SharedScreenCover />
    </>
  )
}

function showsTab(): boolean {
  const stack = navigationRef.isReady() ? navigationRef.getRootState() : null
  return !stack || stack.routes[stack.index]?.name === 'Tabs'
}

function openRoom(code: string) {
  if (navigationRef.isReady()) navigationRef.navigate('LiveRoom', { code }, { pop: true })
}

const PAUSES_MS = [2000, 5000, 15_000]

/** Without its host a room ends: a service that is busy for a moment is asked again. */
async function comeBack(code: string) {
  for (const pause of [...PAUSES_MS, null]) {
    const entry = await useLive.getState().openRoom(code)
    if (entry === true) return
    if (entry || pause === null) break
    await new Promise((resolve) => setTimeout(resolve, pause))
    if (useLive.getState().room) return // Another one was entered meanwhile.
    if (!useSession.getState().user) break
  }
  heldRoom.write(useLive.getState().room?.code ?? null)
}

/** The room stays held when the window was loaded anew. */
function useReturn() {
  useEffect(() => {
    const code = heldRoom.read()
    const { room } = useLive.getState()
    if (room) heldRoom.write(room.code)
    else if (code) void comeBack(code)
    return useLive.subscribe(({ room }, before) => {
      if (room?.code !== before.room?.code) heldRoom.write(room?.code ?? null)
    })
  }, [])
}
