import type { LiveReport } from '../../api/live'

type Props = {
  /** Asks why, then reports what is played. */
  onReport: (target: Pick<LiveReport, 'mediaId' | 'mediaPage'>) => void
}

/** What the room watches and hears together: a shared screen, the stage and background music. */
export function RoomMedia(_: Props) {
  return null
}
