/*
 * Runs activateRecoveryCode against a fake service that can refuse a request, drop it or lose its
 * response. Each row scripts the outcomes of successive calls, then checks which key the service
 * holds, whether the promise resolved and how often silence was reported. The cases share the
 * fake, so each one resets it first.
 */
import { expect, test, vi } from 'vitest'
import { ApiError } from '../../api/ApiError'
import { activateRecoveryCode } from './activateRecoveryCode'

/** The outcome of a request. "lost": the service handled it, but the response never arrived. */
type Fate = 'answered' | 'refused' | 'lost' | 'cut'

/**
 * Vitest moves vi.mock above the imports, so the state that the mock uses has to be hoisted, too.
 */
const service = vi.hoisted(() => ({
  key: 'old',
  rotate: [] as string[],
  ask: [] as string[],
}))

/**
 * A script that has run out yields undefined, which counts as answered.
 */
function respond<T>(outcome: string | undefined, handle: () => T): T {
  if (outcome === 'refused') throw new ApiError('no', 400)
  if (outcome === 'cut') throw new TypeError('Failed to fetch')
  // Runs before a lost response throws, so the key has changed although the caller sees the same
  // error as for a cut request.
  const answer = handle()
  if (outcome === 'lost') throw new TypeError('Failed to fetch')
  return answer
}

vi.mock('../../api/account', () => ({
  Recovery: {
    rotate: async (_proof: string, key: string) =>
      respond(service.rotate.shift(), () => {
        service.key = key
      }),
    getPubkey: async () => respond(service.ask.shift(), () => ({ pubkey: service.key })),
  },
}))

// Example: with 'lost', 'answered' and a cut query, the first request sets the key unnoticed. The
// query can't tell, so silence is reported once, and the second request succeeds.
test.each<[Fate[], Fate[], string, number]>([
  [['answered'], [], 'new', 0],
  [['refused'], [], 'old', 0],
  [['lost'], [], 'new', 0],
  [['lost', 'answered'], ['cut'], 'new', 1],
  [['lost', 'refused'], ['cut'], 'new', 1], // the first request has used up the proof
  [['cut', 'cut', 'answered'], ['cut'], 'new', 2],
  [['cut', 'refused'], [], 'old', 1],
])(
  'a change that is %j, asked after %j, ends with the %s code',
  async (rotate, ask, key, silences) => {
    Object.assign(service, { key: 'old', rotate: [...rotate], ask: [...ask] })
    const onSilence = vi.fn()
    // The pause of 0 replaces the default of three seconds between attempts.
    const worked = await activateRecoveryCode('new', 'proof', onSilence, 0).then(
      () => true,
      () => false,
    )
    // Success is reported only if the new code is active.
    expect([service.key, worked]).toEqual([key, key === 'new'])
    expect(onSilence).toHaveBeenCalledTimes(silences)
  },
)
