import { afterEach, expect, test, vi } from 'vitest'
import { useSession } from '../../account/session'
import { type Redpacket, Rp } from '../../api/redpacket'
import { Tx, type TxRow } from '../../api/wallet'
import { findPayment, keepPayment, reportKeptPayments, reportPayment } from './payments'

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

test('a lost payment is found on the chain, and never taken for that of an earlier packet', async () => {
  const pay = { chain: 'BSC', symbol: 'BNB', to: `0x${'aB'.repeat(20)}`, amount: '25', decimals: 2 }
  const row = (tx_hash: string, block_time: string, changes: Partial<TxRow> = {}): TxRow => ({
    chain: 'BSC',
    tx_hash,
    direction: 'out',
    token_symbol: 'BNB',
    amount_raw: '0.25',
    to_address: pay.to.toLowerCase(),
    block_time,
    ...changes,
  })
  const earlier = row('earlier', '2027-01-01T09:59:00Z')
  const others = [
    row('failed', '2027-01-01T10:01:00Z', { status: 'failed' }),
    row('more', '2027-01-01T10:01:00Z', { amount_raw: '0.5' }),
    row('elsewhere', '2027-01-01T10:01:00Z', { to_address: '0x1' }),
    earlier,
  ]
  const list = vi.spyOn(Tx, 'list').mockResolvedValue({ list: others })
  expect(await findPayment(1, packet, pay)).toBeUndefined()
  list.mockResolvedValue({ list: [...others, row('lost', '2027-01-01T10:01:00Z')] })
  expect(await findPayment(1, packet, pay)).toBe('lost')
})
