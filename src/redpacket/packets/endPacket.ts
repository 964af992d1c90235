import { type Redpacket, Rp } from '../../api/redpacket'
import { translated } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { toast } from '../../ui/toast'
import { rpErrText } from './errorTexts'
import { isOver } from './looks'
import { useRp } from './useRp'

/**
 * Ends a packet early after a confirmation and returns the rest to the sender. Returns null if the user
 * cancels.
 */
export async function endPacket(id: number): Promise<Redpacket | null> {
  const title = translated('提前结束红包')
  const message = translated('未被领取的部分会退回你的「我的红包」余额,已领取的不受影响。')
  const confirmLabel = translated('结束并退回')
  if (!(await askToConfirm(title, message, confirmLabel, { style: 'destructive' }))) return null
  try {
    return (await Rp.end(id)).packet
  } catch (error) {
    // The packet has already ended and was refunded automatically.
    const response = await Rp.detail(id).catch(() => null)
    if (isOver(response?.packet.status)) return response?.packet ?? null
    toast(rpErrText(error, translated))
    return null
  } finally {
    void useRp.getState().loadBalances()
  }
}
