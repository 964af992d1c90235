/*
 * Offers a button for sharing the screen and one for choosing media, each just when the role and
 * the room's config in the store allow it. Each tool owns the state of its sheet and passes the
 * user's choice to the store.
 */
import { useState } from 'react'
import { screenSharing } from '../../platform/screenSharing'
import { RoomTool } from '../room/ConnectionRow'
import { useCanControl } from '../room/useMe'
import { canShareScreen } from '../store/screenShare'
import { useLive } from '../useLive'
import { MediaPickerSheet } from './MediaPickerSheet'
import { ScreenConfirmSheet } from './screen/ScreenConfirmSheet'

/** The connection row's buttons for sharing the screen and for choosing what the room plays. */
export function MediaTools() {
  const canControl = useCanControl()
  const hasPlayer = useLive(({ playerCfg }) => !!playerCfg?.enabled)
  // An active share hides the tool, so a second one can't be started from here.
  const canShare = useLive(
    ({ myRole, screenCfg, screen }) => canShareScreen(myRole, screenCfg) && !screen?.active,
  )
  return (
    <>
      {screenSharing.screen && canShare && <ShareTool />}
      {canControl && hasPlayer && <MediaTool />}
    </>
  )
}

function ShareTool() {
  // Goes from 'closed' to 'asking' to 'starting'. A successful start closes the sheet; a failed
  // one returns to 'asking', so the sheet stays open for another try.
  const [status, setStatus] = useState<'closed' | 'asking' | 'starting'>('closed')
  const start = async (withAudio: boolean) => {
    setStatus('starting')
    const hasStarted = await useLive.getState().startScreenShare(withAudio)
    setStatus(hasStarted ? 'closed' : 'asking')
  }
  return (
    <>
      <RoomTool text="分享屏幕" glyph="screen" onPress={() => setStatus('asking')} />
      <ScreenConfirmSheet
        visible={status !== 'closed'}
        busy={status === 'starting'}
        onClose={() => setStatus('closed')}
        onStart={(withAudio) => void start(withAudio)}
      />
    </>
  )
}

/**
 * Turns the picked item into a `load` command that carries just its id, for the slot settled in
 * the sheet.
 */
function MediaTool() {
  const config = useLive(({ playerCfg }) => playerCfg)
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <RoomTool text="媒体" glyph="plus" onPress={() => setOpen(true)} />
      <MediaPickerSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        config={config}
        onPlay={({ id }, slot) =>
          void useLive.getState().playerCmd(slot, { action: 'load', mediaId: id })
        }
      />
    </>
  )
}
