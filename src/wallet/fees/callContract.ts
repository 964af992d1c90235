import type { Agreed, EvmCallArgs } from '../../../workers/signing/args'
import { signMpc } from '../../account/keys/bridge'
import { defaultMaxFee, payAgreed } from './agreedFee'
import { estimateEvmCallFee } from './estimateFee'

export type Call = Omit<EvmCallArgs, keyof Agreed> & { from: string; to: string; fee?: number }

/**
 * Calls a contract with the active wallet, or pays. `fee` is the shown fee in the chain's coin;
 * without it, the usual cost of such a call is the limit.
 */
export async function callContract({ fee, from, ...call }: Call): Promise<{ txHash: string }> {
  const { chain, to, data = '0x', value } = call
  const estimateUsual = async () => (await estimateEvmCallFee(chain, from, to, data, value)).amount
  const maxFee = fee ?? defaultMaxFee(chain, await estimateUsual())
  return payAgreed(chain, maxFee, (agreed) => signMpc().call('evmCall', { ...call, ...agreed }))
}
