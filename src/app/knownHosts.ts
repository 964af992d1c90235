import { userKeys } from '../account/sessionCache'
import { Social } from '../api/social'
import { readCache, writeCache } from '../platform/cache'

const visited = async (userId: number) =>
  (await readCache<number[]>(userKeys.liveHosts(userId))) ?? []

/** Whether the user follows the host, or has agreed before to be seen in a room of theirs. */
export async function isKnownHost(userId: number, hostId: number): Promise<boolean> {
  if ((await visited(userId)).includes(hostId)) return true
  const { profile } = await Social.profile()
  if (!profile) return false
  const { list = [] } = await Social.relations(profile.handle, 'following', 100)
  return list.some((user) => user.userId === hostId)
}

export async function addKnownHost(userId: number, hostId: number): Promise<void> {
  const hosts = new Set(await visited(userId)).add(hostId)
  await writeCache(userKeys.liveHosts(userId), [...hosts])
}
