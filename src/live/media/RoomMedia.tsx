import { type MediaReport, RoomPlayer } from './RoomPlayer'
import { RoomScreen } from './screen/RoomScreen'

type Props = {
  /** Asks why, then reports what is played. */
  onReport: (target: MediaReport) => void
}

/** What the room watches and hears together: a shared screen, background music and the stage. */
export function RoomMedia({ onReport }: Props) {
  return (
    <>
      <RoomScreen />
      <RoomPlayer onReport={onReport} />
    </>
  )
}
