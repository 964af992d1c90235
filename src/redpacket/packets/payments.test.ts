import { afterEach, expect, test, vi } from 'vitest'
import { type SessionUser, useSession } from '../../account/session'
import { type Redpacket, Rp } from '../../api/redpacket'
import { callContract } from '../../wallet/fees/callContract'
import { keepPayment, reportKeptPayments, reportPayment } from './payments'
import { sendClaim } from './signing'

vi.mock('../../wallet/fees/callContract', () => ({ callContract: vi.fn() }))

vi.mock('@react-native-async-storage/async-storage', () => {
  const items = new Map<string, string>()
  return {
    default: {
      getAllKeys: async () => [...items.keys()],
      getItem: async (key: string) => items.get(key) ?? null,
      setItem: async (key: string, value: string) => void items.set(key, value),
      removeItem: async (key: string) => void items.delete(key),
    },
  }
})

const packet = { id: 5, createdAt: '2027-01-01 10:00:00' } as Redpacket
const payment = { userId: 1, packetId: 5, txHash: '0xabc' }
const signIn = (id: number) => useSession.setState({ user: { id, email: '' } })

afterEach(() => void vi.restoreAllMocks())

test('a paid packet is reported after the app has ended, by its sender alone, until it is taken', async () => {
  const fund = vi.spyOn(Rp, 'fund').mockRejectedValue(new Error('network'))
  signIn(1)
  await keepPayment(payment)
  await expect(reportPayment(payment)).rejects.toThrow('network')

  signIn(2)
  await reportKeptPayments()
  expect(fund).toHaveBeenCalledTimes(1)

  signIn(1)
  fund.mockResolvedValue({ state: 'active', packet })
  await reportKeptPayments()
  expect(fund).toHaveBeenLastCalledWith(5, '0xabc')
  await reportKeptPayments()
  expect(fund).toHaveBeenCalledTimes(2)
})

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
