import type { LiveRoomInfo } from '../../api/live'

const ONGOING = 6
const onlineIn = ({ online = 0 }: LiveRoomInfo) => online

/** Sorts the rooms by the number of people. */
export const busiest = (hall: readonly LiveRoomInfo[]): LiveRoomInfo[] =>
  [...hall].sort((a, b) => onlineIn(b) - onlineIn(a)).slice(0, ONGOING)

/** Returns the code of the room with the most people, unless all are empty. */
export function hotCode(hall: readonly LiveRoomInfo[]): string | null {
  const [first] = busiest(hall)
  return first && onlineIn(first) > 0 ? first.code : null
}
