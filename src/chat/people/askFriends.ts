/*
 * Loads the friends, or an empty list if the answer has none.
 */
import { Im } from '../../api/im'

export const askFriends = async () => (await Im.friends()).friends ?? []
