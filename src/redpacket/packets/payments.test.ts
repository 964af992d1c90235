/*
 * Checks which calls `sendClaim` passes on for signing: the target must be a vault of that very
 * chain and the call must carry no value. `callContract` is mocked, so nothing is signed or sent
 * and the number of its calls shows the decision.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { SessionUser } from '../../account/session'
import { callContract } from '../../wallet/fees/callContract'
import { sendClaim } from './signing'

vi.mock('../../wallet/fees/callContract', () => ({ callContract: vi.fn() }))

afterEach(() => void vi.restoreAllMocks())

const [VAULT, OTHER] = ['0xA19C083BBBc4000FF5aAA33fC261aaB6161E5e90', `0x${'3'.repeat(40)}`]

test.each([
  ['calls any method of a vault', true, 'BSC', { to: VAULT, value: '0' }],
  ['calls the vault address on another chain', false, 'TRX', { to: VAULT }],
  ['calls another contract', false, 'BSC', { to: OTHER }],
  ['pays the vault', false, 'BSC', { to: VAULT.toLowerCase(), value: '1' }],
])('a withdrawal that %s is signed: %s', async (_, isSigned, chain, call) => {
  // The mock is shared by all rows, so earlier calls must not count here.
  vi.mocked(callContract).mockClear()
  const wallet = { id: 7, label: '', scheme: 'privatekey' as const, addresses: { EVM: OTHER } }
  const signer = { user: { id: 1 } as SessionUser, wallet }
  const signing = sendClaim(signer, chain, { data: '0x12345678', ...call })
  // Refused calls reject. Swallowing that lets one body serve both outcomes, with 1 call expected
  // for true and 0 for false.
  await signing.catch(() => {})
  expect(callContract).toHaveBeenCalledTimes(Number(isSigned))
})
