/*
 * Waits for a transaction's simulation and hands its first loss to followUp as a payment.
 */
import type { SimulationResult } from '../../../workers/chains/simulationResult'
import { getChain } from '../../chains/catalogue'
import { fromBaseUnits } from '../../format/amounts'
import { followUp } from '../../wallet/send/followUp'
import { tokenFacts } from './tokenFacts'

type SentTransaction = { chain: string; hash: string; from: string; to?: string }

/** Reports a payment, so that the user gets no notification about it. */
export async function reportSitePayment(
  { to = '', ...sent }: SentTransaction,
  simulation: Promise<SimulationResult>,
) {
  const { changes, recipients } = await simulation
  const payment = changes.find(({ units }) => units.startsWith('-'))
  // The service doesn't know custom networks.
  if (!payment || !getChain(sent.chain)) return
  const { symbol, decimals } = await tokenFacts(sent.chain, payment.token)
  // The units are negative here, so the minus sign gives the size. NFTs are counted whole.
  const amount = fromBaseUnits(
    -BigInt(payment.units),
    payment.tokenId ? 0 : (payment.decimals ?? decimals),
  )
  // For a token transfer, the called address is the token contract, so a recipient found by the
  // simulation takes precedence.
  followUp({ ...sent, symbol, amount, to: recipients[0] ?? to })
}
