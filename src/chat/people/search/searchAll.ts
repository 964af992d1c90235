import { type GroupSummary, Im } from '../../../api/im'
import { Live, type LiveRoomInfo } from '../../../api/live'
import { Social, type UserBrief } from '../../../api/social'
import { groupQuery } from '../../groups/discover/groupQuery'

const ROOM = /\/live\/([a-z0-9]{6,12})/i

/** Shortens a text to the limit of the service, without cutting an emoji in half. */
const shorten = (text: string, length: number) => Array.from(text).slice(0, length).join('')

/** Returns the search texts for users, groups and rooms. For a link that is its code. */
export const queriesOf = (query: string) => ({
  users: shorten(query, 32),
  groups: shorten(groupQuery(query), 64),
  rooms: shorten(query.match(ROOM)?.[1] ?? query, 40),
})

export type Found = { users: UserBrief[]; groups: GroupSummary[]; rooms: LiveRoomInfo[] }

/** Runs all searches in parallel. Throws only if all of them fail. */
export async function searchAll(query: string): Promise<Found> {
  if (!query) return { users: [], groups: [], rooms: [] }
  const queries = queriesOf(query)
  const [users, groups, rooms] = await Promise.allSettled([
    Social.searchUsers(queries.users),
    Im.searchGroups(queries.groups),
    Live.hall(queries.rooms),
  ])
  if ([users, groups, rooms].every(({ status }) => status === 'rejected')) {
    throw new Error('Could not search: all requests failed')
  }
  return {
    users: (users.status === 'fulfilled' && users.value.users) || [],
    groups: (groups.status === 'fulfilled' && groups.value.groups) || [],
    rooms: (rooms.status === 'fulfilled' && rooms.value.rooms) || [],
  }
}
