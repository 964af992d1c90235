/*
 * Gathers the layers that open over a chat room and connects them to the shared `actions` state.
 * Each layer shows when its part of that state is set and clears it through a callback. The
 * forwarding result is reported here, because the sheet has already closed by the time the sending
 * ends.
 */
import { fmtT, useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import type { RoomFacts } from '../compose/roomFacts'
import type { ChatMessage } from '../store/records'
import { showToast } from './alerts'
import { ForwardSheet } from './ForwardSheet'
import { type ForwardTarget, forward } from './forward'
import { ImageViewer } from './ImageViewer'
import { MessageMenu } from './MessageMenu'
import type { MessageActions } from './useMessageActions'
import { VideoViewer } from './VideoViewer'

/** The forwarding sheet, the viewers and the message menu. */
export function MessageLayers({ room, actions }: { room: RoomFacts; actions: MessageActions }) {
  const t = useT()
  const { forwarding, picture, video } = actions

  const send = async (messages: ChatMessage[], targets: ForwardTarget[]) => {
    // The selection ends before the first message goes out, so the room is usable during a slow
    // forward.
    actions.endSelection()
    const missed = await forward(messages, targets)
    if (missed.length === 0) return showToast('已转发')
    // Names only the targets that missed at least one message; the others received everything.
    const names = missed.map(({ name }) => name).join(', ')
    void showMessage('转发未完成', fmtT(t('还没有送达:{names}'), { names }))
  }

  return (
    <>
      <ForwardSheet
        messages={forwarding}
        convId={room.convId}
        onClose={() => actions.setForwarding(null)}
        onSend={(messages, targets) => void send(messages, targets)}
      />
      {video && <VideoViewer url={video} onClose={actions.closeVideo} />}
      {picture && <ImageViewer {...picture} onClose={actions.closeImage} />}
      <MessageMenu room={room} actions={actions} />
    </>
  )
}
