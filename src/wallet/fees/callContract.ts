import type { Agreed, EvmCallArgs } from '../../../workers/signing/args'
import { signMpc } from '../../account/keys/bridge'
import { defaultMaxFee, payAgreed } from './agreedFee'
import { estimateEvmCallFee } from './estimateFee'

export type Call = Omit<EvmCallArgs, keyof Agreed> & { from: string; to: string; fee?: number }

/**
 * Has the wallet call a contract, or pay. `fee` is what was shown, in the chain's coin; where no
 * screen shows one, it is what such a call usually costs.
 */
export async function callContract({ fee, from, ...call }: Call): Promise<{ txHash: string }> {
  const { chain, to, data = '0x', value } = call
  const usual = async () => (await estimateEvmCallFee(chain, from, to, data, value)).amount
  const shown = fee ?? defaultMaxFee(chain, await usual())
  return payAgreed(chain, shown, (agreed) => signMpc().call('evmCall', { ...call, ...agreed }))
}
