import { id, text } from '../fields'
import { takes } from '../requests'

export const LIVE = '/api/live/v1/live'
export const ROOM = `${LIVE}/rooms/:code`

const code = text(20)
export const toRoom = { code }
/** The parameters of most requests: the code of a room, and a member. */
export const inRoom = takes({ params: toRoom })
export const ofUser = takes({ params: { code, userId: id } })
