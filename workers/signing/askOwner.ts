import { confirmOnDevice } from '../host'

/** The device prompt. A refusal fails with a text that callers recognise by its first word. */
export async function askOwner(reason: string): Promise<void> {
  try {
    await confirmOnDevice(reason)
  } catch (error) {
    const code = error instanceof Error ? error.message : ''
    throw new Error(`BIOMETRIC ${!code || code === 'auth_failed' ? 'bio_failed' : code}`)
  }
}
