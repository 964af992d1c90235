import { thresholdItems } from '../keys/deviceItems'

/** Here the threshold page notes the public key of each code that it makes. */
const itemOf = (userId: number) => `new-codes:${userId}:`

/** Whether a code was made on this device and its user was interrupted before seeing it. */
export async function isCodeUnseen(userId: number, publicKey: string): Promise<boolean> {
  const noted = await thresholdItems.get(itemOf(userId)).catch(() => null)
  return noted !== null && JSON.parse(noted).includes(publicKey)
}

export const forgetUnseenCodes = (userId: number) =>
  thresholdItems.remove(itemOf(userId)).catch(() => {}) // then the user is reminded once more
