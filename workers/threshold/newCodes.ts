import { keystore } from '../host'

/**
 * Notes the public key of a recovery code before it can come into force. The app strikes it out when
 * the user has seen the code: what interrupts the two leaves a code in force that nobody knows.
 */
export async function noteNewCode(userId: number, publicKey: string): Promise<void> {
  const item = `new-codes:${userId}:`
  const noted: string[] = JSON.parse((await keystore.get(item)) ?? '[]')
  await keystore.set(item, JSON.stringify([...noted, publicKey]))
}
