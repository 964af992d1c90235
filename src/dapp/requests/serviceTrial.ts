import {
  type Foreseen,
  MAY_DO_MORE,
  summed,
  UNFORESEEN,
  worseOf,
} from '../../../workers/chains/foreseen'
import type { Call } from '../../../workers/chains/readCall'
import { Trials } from '../../api/wallet'
import { decimalText, toBaseUnits } from '../../format/amounts'
import { tokenFacts } from './tokenFacts'

/**
 * Where a chain's node tries nothing out, the service does. What it says is for the owner's eyes alone: the key
 * page goes by the call's own words, so it makes nothing safer.
 */
export async function withServiceTrial(
  chain: string,
  { from, to = '', data, value = 0n }: Call,
  foreseen: Foreseen,
): Promise<Foreseen> {
  if (!foreseen.risks.includes(UNFORESEEN)) return foreseen
  const call = { chain, from, to, data, value: `0x${value.toString(16)}` }
  const { result } = await Trials.run(call).catch(() => ({ result: undefined }))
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
  return worseOf(foreseen, { changes: summed(changes), recipients: [], risks: [MAY_DO_MORE] })
}
