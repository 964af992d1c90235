import { refusals } from '../../../src/redpacket/packets/refusals'
import { ServiceError } from '../../errors'

type Key = keyof typeof refusals

/** Other refusals are caused by an invalid request (400). */
const STATUSES: [status: number, keys: Key[]][] = [
  [
    403,
    [
      'notMember',
      'blocked',
      'liveEnded',
      'notInRoom',
      'muted',
      'reqNotAdmin',
      'notInScope',
      'needJoin',
      'needFollow',
      'notYours',
      'notYourAddress',
      'newWallet',
    ],
  ],
  [404, ['postGone', 'notFound']],
  [409, ['notReady', 'finished', 'expired', 'already', 'txUsed', 'badState', 'noBalance']],
  [429, ['tooManyFunding']],
  [503, ['signerOff']],
]

/** Creates a refusal with a key for the app and a message for the user. */
export function refuse(key: Key, details?: ServiceError['details']) {
  const [status] = STATUSES.find(([, keys]) => keys.includes(key)) ?? [400]
  return new ServiceError(status, refusals[key], undefined, `rp.err.${key}`, details)
}
