import type { Call } from '../../../workers/chains/readCall'
import {
  MAY_DO_MORE,
  type SimulationResult,
  sumByAsset,
  UNKNOWN_RESULT,
  worstOf,
} from '../../../workers/chains/simulationResult'
import { Simulations } from '../../api/wallet'
import { decimalText, toBaseUnits } from '../../format/amounts'
import { tokenFacts } from './tokenFacts'

/**
 * Where a chain's node tries nothing out, the service does. What it says is for the owner's eyes alone: the key
 * page goes by the call's own words, so it makes nothing safer.
 */
export async function withServiceSimulation(
  chain: string,
  { from, to = '', data, value = 0n }: Call,
  foreseen: SimulationResult,
): Promise<SimulationResult> {
  if (!foreseen.risks.includes(UNKNOWN_RESULT)) return foreseen
  const call = { chain, from, to, data, value: `0x${value.toString(16)}` }
  const { result } = await Simulations.run(call).catch(() => ({ result: undefined }))
  const own = from.toLowerCase()
  const isOwn = (address?: string) => address?.toLowerCase() === own
  const changes = await Promise.all(
    (result?.changes ?? [])
      .filter(
        ({ changeType, ...one }) => changeType === 'TRANSFER' && isOwn(one.from) !== isOwn(one.to),
      )
      .map(async ({ assetType, amount, from, contractAddress }) => {
        const token = assetType === 'NATIVE' ? undefined : contractAddress
        const { decimals } = await tokenFacts(chain, token)
        const units = toBaseUnits(decimalText(amount) ?? '0', decimals)
        return { token, units: String(isOwn(from) ? -units : units) }
      }),
  )
  if (changes.length === 0) return foreseen
  return worstOf(foreseen, { changes: sumByAsset(changes), recipients: [], risks: [MAY_DO_MORE] })
}
