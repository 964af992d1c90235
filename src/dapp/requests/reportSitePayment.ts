import type { SimulationResult } from '../../../workers/chains/simulationResult'
import { getChain } from '../../chains/catalogue'
import { fromBaseUnits } from '../../format/amounts'
import { followUp } from '../../wallet/send/followUp'
import { tokenFacts } from './tokenFacts'

type Sent = { chain: string; hash: string; from: string; to?: string }

/** Reports a payment, so that the user gets no notification about it. */
export async function reportSitePayment(
  { to = '', ...sent }: Sent,
  foreseen: Promise<SimulationResult>,
) {
  const { changes, recipients } = await foreseen
  const paid = changes.find(({ units }) => units.startsWith('-'))
  // The service doesn't know custom networks.
  if (!paid || !getChain(sent.chain)) return
  const { symbol, decimals } = await tokenFacts(sent.chain, paid.token)
  const amount = fromBaseUnits(-BigInt(paid.units), paid.piece ? 0 : (paid.decimals ?? decimals))
  followUp({ ...sent, symbol, amount, to: recipients[0] ?? to })
}
