import { create } from 'zustand'
import { beforeSignOut } from '../account/beforeSignOut'
import { useSession } from '../account/session'
import { hallActions } from './store/hallActions'
import { microphone } from './store/microphone'
import { playerActions } from './store/playerActions'
import { roomActions } from './store/roomActions'
import { roomChat } from './store/roomChat'
import { roomSession } from './store/roomSession'
import { screenActions } from './store/screenShare'
import { questionAfterRoleChange } from './store/speaking'
import { initialState, type LiveFields } from './store/state'
import { followRoom } from './voice/followRoom'
import { getLiveVoice } from './voice/voiceEngine'

type LiveState = LiveFields &
  ReturnType<typeof roomSession> &
  ReturnType<typeof roomChat> &
  ReturnType<typeof microphone> &
  ReturnType<typeof roomActions> &
  ReturnType<typeof playerActions> &
  ReturnType<typeof screenActions> &
  ReturnType<typeof hallActions>

/** The live room this device is in, even if another screen is shown, and the list of rooms. */
export const useLive = create<LiveState>()((set, get) => ({
  ...initialState,
  ...roomSession(set, get),
  ...roomChat(set, get),
  ...microphone(set, get),
  ...roomActions(set, get),
  ...playerActions(set, get),
  ...screenActions(set, get),
  ...hallActions(set, get),
}))

/** Returns whether this device is in the given room. */
export const useIsCurrentRoom = (code: string | undefined) =>
  useLive(({ room }) => room !== null && room.code === code)

useLive.subscribe(followRoom)
useLive.subscribe((now, before) => {
  if (now.myRole !== before.myRole)
    useLive.setState({ question: questionAfterRoleChange(now, before) })
})
getLiveVoice().onMicFailure(useLive.getState().micFailed)

// Tells the service at once; without its host a room ends.
beforeSignOut(() => useLive.getState().leaveRoom())

// Clears the data of the previous account.
useSession.subscribe(({ user }, before) => {
  if (user?.id === before.user?.id) return
  useLive.getState().disposeSession()
  useLive.setState(initialState)
})
