/*
 * Lays out what the room's two players, main and background music, show on this device. Background
 * music gets a bar; the main player gets the stage, or a bar while a shared screen is active.
 * Whether the member has control decides which of two things they get: the player controls, or a
 * way to report the media. Full screen draws the same stage a second time inside a modal. Errors
 * left in the store by refused commands are shown from here as well.
 */
import { useEffect } from 'react'
import type { LiveReport, PlayerSnapshot } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { expectedPos } from '../player/expectedPos'
import { useCanControl, useMyId } from '../room/useMe'
import { clockNow } from '../store/clock'
import { seatName } from '../ui/names'
import { useLive } from '../useLive'
import { NowPlayingBar } from './NowPlayingBar'
import { PlayerControls } from './PlayerControls'
import { playerErrText } from './playerErrText'
import { isOnStage } from './playerRules'
import { Stage } from './Stage'
import { StageFullscreen } from './StageFullscreen'
import { useFullScreen } from './useFullScreen'

type MediaReport = Pick<LiveReport, 'mediaId' | 'mediaPage'>

type Props = {
  /** Called by members who don't control the player. */
  onReport: (target: MediaReport) => void
}

/**
 * Background music, and the stage with its controls. A shared screen replaces the stage, and a bar
 * shows what still plays.
 */
export function RoomPlayer({ onReport }: Props) {
  const { main, bgm } = useLive((live) => live.player)
  const hasScreen = useLive(({ screen }) => !!screen?.active)
  const canControl = useCanControl()
  useRefusalAlert()

  // Controllers get undefined instead of a callback, and the stage head leaves out its report link
  // when there is none.
  const reportOf = (snapshot: PlayerSnapshot) =>
    canControl ? undefined : () => onReport(mediaReport(snapshot))
  // Yields nothing for a missing snapshot, a snapshot without media, stopped media, or a document,
  // which makes no sound to keep track of. The key is the media id, so the bar starts afresh when
  // the item changes.
  const bar = (snapshot: PlayerSnapshot | null) =>
    snapshot?.media &&
    snapshot.media.kind !== 'pdf' &&
    snapshot.state !== 'stopped' && (
      <NowPlayingBar
        key={snapshot.media.id}
        snapshot={snapshot}
        media={snapshot.media}
        canControl={canControl}
        onReport={reportOf(snapshot)}
      />
    )
  return (
    <>
      {bar(bgm)}
      {hasScreen && bar(main)}
      {isOnStage(main) && !hasScreen && (
        <StageArea snapshot={main} canControl={canControl} onReport={reportOf(main)} />
      )}
    </>
  )
}

/**
 * The snapshot is required here: the parent draws this area only after its stage check has passed
 * for the main player.
 */
type StageAreaProps = { snapshot: PlayerSnapshot; canControl: boolean; onReport?: () => void }

function StageArea({ snapshot, canControl, onReport }: StageAreaProps) {
  const full = useFullScreen()
  const presenterName = usePresenterName(snapshot)
  // Shared by the inline and the full screen stage so both show the same thing. The open and
  // report callbacks are passed to the inline one only.
  const stage = { snapshot, canControl, presenterName }
  // One element used in two places, below the inline stage and inside the modal, because the modal
  // covers the first.
  const controls = canControl && snapshot.media && (
    <PlayerControls snapshot={snapshot} media={snapshot.media} />
  )
  return (
    <>
      <Stage key={full.generation} {...stage} onFull={full.open} onReport={onReport} />
      {controls}
      <StageFullscreen visible={full.isFull} onClose={full.close}>
        <Stage {...stage} fullscreen />
        {controls}
      </StageFullscreen>
    </>
  )
}

/**
 * Looks the controller up among the seats. If they hold no seat the result is undefined, and the
 * title is drawn without a name.
 */
function usePresenterName({ controllerId }: PlayerSnapshot): string | undefined {
  const t = useT()
  const myId = useMyId()
  const seat = useLive(({ seats }) => seats.find(({ userId }) => userId === controllerId))
  return seat && seatName(seat, myId, t)
}

/**
 * Describes the media at the time of the press. For a document the expected position is its page,
 * so it goes along as mediaPage; for other media the field is left out entirely.
 */
function mediaReport(snapshot: PlayerSnapshot): MediaReport {
  const isDocument = snapshot.media?.kind === 'pdf'
  return {
    mediaId: snapshot.media?.id,
    ...(isDocument && { mediaPage: expectedPos(snapshot, clockNow()) }),
  }
}

/** Shows once why the service refused a command. */
function useRefusalAlert() {
  const t = useT()
  const playerErr = useLive((live) => live.playerErr)
  // Clears the error before showing it. The clearing runs this effect again with null, which
  // returns at once, and a later refusal, even with the same error, counts as a change and is
  // shown.
  useEffect(() => {
    if (!playerErr) return
    useLive.getState().setPlayerErr(null)
    void showMessage(playerErrText(playerErr, t))
  }, [playerErr, t])
}
