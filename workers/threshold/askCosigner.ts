import { callService, sessionToken } from '../service'
import { type DeviceKey, signStatement } from './deviceKey'
import { pack, unpack } from './packet'

/** `about` is the ID of the wallet or of a running signature. */
export type CosignerRequest = { about: number | string; packet: string; proof: string }

/**
 * Sends a message to the service's side of a signature. The message is signed with the device's key, which
 * the service requires.
 */
export async function askCosigner<Answer>(
  key: DeviceKey,
  path: 'ecdsa' | 'ecdsa/finish' | 'eddsa' | 'taproot',
  about: number | string,
  message: unknown,
  token = sessionToken(),
): Promise<Answer> {
  const packet = pack(message)
  const proof = signStatement(key, 'sign', path, about, packet)
  const body: CosignerRequest = { about, packet, proof }
  const answer = await callService<{ packet: string }>(`/threshold/${path}`, { token, body })
  return unpack<Answer>(answer.packet)
}
