import { afterEach, expect, test, vi } from 'vitest'
import type { SessionUser } from '../../account/session'
import { callContract } from '../../wallet/fees/callContract'
import { sendClaim } from './signing'

vi.mock('../../wallet/fees/callContract', () => ({ callContract: vi.fn() }))

afterEach(() => void vi.restoreAllMocks())

const [TOKEN, OWN, OTHER] = [`0x${'1'.repeat(40)}`, `0x${'2'.repeat(40)}`, `0x${'3'.repeat(40)}`]
const call = (method: string, ...words: (string | number)[]) =>
  `0x${method}${words.map((word) => BigInt(word).toString(16).padStart(64, '0')).join('')}`

test.each([
  ['brings the balance to this wallet', true, call('fda0966e', 9, TOKEN, OWN, 50), '0'],
  ['brings it to the wallet before', false, call('fda0966e', 9, TOKEN, OTHER, 50), '0'],
  ['brings less', false, call('fda0966e', 9, TOKEN, OWN, 5), '0'],
  ['brings another token', false, call('fda0966e', 9, OTHER, OWN, 50), '0'],
  ['calls something else', false, call('a9059cbb', 9, TOKEN, OWN, 50), '0'],
  ['pays, too', false, call('fda0966e', 9, TOKEN, OWN, 50), '1'],
])('a withdrawal that %s is signed: %s', async (_, isSigned, data, value) => {
  vi.mocked(callContract).mockClear()
  const wallet = { id: 7, label: '', scheme: 'privatekey' as const, addresses: { EVM: OWN } }
  const signer = { user: { id: 1 } as SessionUser, wallet }
  const balance = { chain: 'BSC', token: TOKEN, amount: '50' }
  const signing = sendClaim(signer, balance, { to: OTHER, data, value })
  await signing.catch((error) => expect(error.code).toBe('SIGNING_REFUSED'))
  expect(callContract).toHaveBeenCalledTimes(Number(isSigned))
})
