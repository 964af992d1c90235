/*
 * Checks when a looked-up status is passed on to the key bridge: a pending answer causes no
 * paymentSeen call, a final one does. The code from askTxStatus down to reportOutcome runs for
 * real, and only the stores, the bridge call and the status request are replaced.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { mpc2 } from '../../account/keys/bridge'
import { privateKeyItems, thresholdItems } from '../../account/keys/deviceItems'
import { useSession } from '../../account/session'
import { Tx } from '../../api/wallet'
import { askTxStatus } from './askTxStatus'

afterEach(() => vi.restoreAllMocks())

// The stored record is 'sent' and has no confirmationSeen, so neither outcome counts as known yet
// and both have to reach the bridge.
test.each(['failed', 'confirmed'])('reports a payment that is shown as %s', async (outcome) => {
  useSession.setState({ user: { id: 7, email: '' } })
  const records = [{ hash: '0x1', state: 'sent' }]
  vi.spyOn(thresholdItems, 'get').mockResolvedValue(JSON.stringify(records))
  vi.spyOn(privateKeyItems, 'get').mockResolvedValue(null)
  const call = vi.spyOn(mpc2, 'call').mockResolvedValue(undefined)
  const status = vi.spyOn(Tx, 'status').mockResolvedValue({ status: 'pending' })
  await askTxStatus('ETH', '0x1')
  expect(call).not.toHaveBeenCalled()
  status.mockResolvedValue({ status: outcome })
  await askTxStatus('ETH', '0x1')
  expect(call).toHaveBeenCalledWith('paymentSeen', { userId: 7, hash: '0x1', outcome })
})
