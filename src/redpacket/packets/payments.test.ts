import { afterEach, expect, test, vi } from 'vitest'
import { useSession } from '../../account/session'
import { type Redpacket, Rp } from '../../api/redpacket'
import { keepPayment, reportKeptPayments, reportPayment } from './payments'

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
