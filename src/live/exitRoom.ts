/*
 * Takes the user out of a live room. Guests leave directly through `leave`; a host must confirm,
 * and then `endRoom` is repeated until it succeeds or the host gives up.
 */
import { translated } from '../i18n/i18n'
import { askToConfirm } from '../ui/dialogs'
import { useLive } from './useLive'

/** Asks the host before the room ends for everybody. */
export const confirmEndRoom = () =>
  askToConfirm(
    translated('结束直播'),
    translated('结束后所有人将离开房间'),
    translated('结束直播'),
    {
      style: 'destructive',
    },
  )

/** Leaves the current room, or ends it. */
export async function exitRoom(leave: () => void = () => void useLive.getState().leaveRoom()) {
  // Read once, so that a retry targets the same room code.
  const { myRole, room, endRoom } = useLive.getState()
  if (myRole !== 'host') return leave()
  if (!(await confirmEndRoom())) return
  while (!(await endRoom(room?.code))) {
    const reason = translated('没有连上服务器,其他人可能还在房间里等你。')
    const options = { no: translated('关闭') }
    if (
      !(await askToConfirm(translated('直播可能还没有结束'), reason, translated('重试'), options))
    )
      return
  }
}
