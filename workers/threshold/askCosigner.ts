import { callService, sessionToken } from '../service'
import { type DeviceKey, signStatement } from './deviceKey'
import { pack, unpack } from './packet'

/** `about` is the wallet's id, or the name of a signature that has begun. */
export type CosignerRequest = { about: number | string; packet: string; proof: string }

/** A message to the service's half of a key. It listens to nobody who lacks the device's half. */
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
