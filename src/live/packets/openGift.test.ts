/*
 * Runs `openGift` against a fake service and checks what it returns for a new share, an earlier
 * share and none. Each case puts its own claim and list into `answers`, which the mocks read when
 * they are called.
 */
import { expect, test, vi } from 'vitest'
import { ApiError } from '../../api/ApiError'
import { openGift } from './openGift'

const ME = 1
/**
 * Vitest moves `vi.mock` above the imports, so the object its factory uses has to be hoisted too.
 */
const answers = vi.hoisted(() => ({ claim: async (): Promise<unknown> => ({}), claims: [{}] }))
vi.mock('../../account/session', () => ({ useSession: { getState: () => ({}) } }))
vi.mock('../../api/live', () => ({
  Live: {
    claimRedpacket: () => answers.claim(),
    redpacketDetail: async () => ({ claims: answers.claims }),
  },
}))

const refused = async () => {
  throw new ApiError('红包已过期', 410)
}

test.each([
  ['a new share', async () => ({ ok: true, amount: '0.50' }), [], { mine: 0.5 }],
  [
    'an earlier share',
    async () => ({ ok: false }),
    [{ userId: ME, amount: '0.50' }],
    { mine: 0.5 },
  ],
  ['an earlier share', refused, [{ userId: ME, amount: 2 }], { mine: 2 }],
  ['no share left', async () => ({ ok: false }), [], { reason: '手慢了,红包已被抢光' }],
  ['the reason of the service', refused, [], { reason: 'This red packet has expired' }],
])('opening a red packet shows %s', async (_, claim, claims, shown) => {
  Object.assign(answers, { claim, claims })
  // Compares only the named fields, because `reason` is filled in even next to a share.
  expect(await openGift(5, ME)).toMatchObject(shown)
})
