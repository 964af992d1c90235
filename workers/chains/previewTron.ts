import { bytesToHex } from '@noble/hashes/utils.js'
import {
  readTronTransaction,
  type TronAction,
  tronAddressIn,
} from '../../src/chains/tronTransaction'
import { readCall } from './readCall'
import { type SimulationResult, UNKNOWN_RESULT } from './simulationResult'
import { keepsPieces, tronAddress } from './tron'

const hexOf = (address = '') => address && `0x${bytesToHex(tronAddress(address).slice(1))}`
const tokenOf = <Kind extends { token?: string }>(sum: Kind) => ({
  ...sum,
  token: sum.token && tronAddressIn(sum.token),
})

const LENDS = '你质押的 TRX 会借给别人用'
const COSTS_MUCH = '网络费可能比平常高得多'
/** In sun. A contract can use up the whole fee limit. */
const USUAL_LIMIT = 200_000_000n

/** Returns what a site's transaction does to the wallet, read from the bytes that get signed. */
export async function previewTron(node: string, rawDataHex: unknown): Promise<SimulationResult> {
  const action = readTronTransaction(rawDataHex)
  // Other transactions name amounts that are only lent or unlocked.
  const isPaid = /^(Transfer|Trigger|Freeze)/.test(action.kind)
  const isCollection = !!action.contract && (await keepsPieces(node, action.contract))
  const simulation = previewTronCall(isPaid ? action : { ...action, sun: undefined }, isCollection)
  const risks = [
    // The transaction says everything about the chain's own operations with coins and votes.
    ...(action.kind === 'TriggerSmartContract' ? simulation.risks : []),
    ...(action.kind === 'DelegateResourceContract' ? [LENDS] : []),
    ...(action.highestFee > USUAL_LIMIT ? [COSTS_MUCH] : []),
  ]
  return { ...simulation, risks }
}

/** Tron has no simulation, so anything that the call doesn't say is unknown. */
export function previewTronCall(
  action: Pick<TronAction, 'owner' | 'to' | 'contract' | 'data' | 'sun' | 'asset'>,
  isCollection = false,
): SimulationResult {
  const { owner, to, contract, data = '', sun, asset } = action
  const call = {
    from: hexOf(owner),
    to: hexOf(contract ?? to),
    data: `0x${data.replace(/^0x/, '')}`,
    value: sun,
  }
  const { isAll, changes, approvals, recipients, risks } = readCall(call, () => isCollection)
  return {
    changes: [
      ...changes.map(tokenOf),
      ...(asset ? [{ token: asset.id, units: String(-asset.units) }] : []),
    ],
    approvals: approvals.map((approval) => ({
      ...tokenOf(approval),
      spender: tronAddressIn(approval.spender),
    })),
    recipients: recipients.map(tronAddressIn),
    risks: isAll ? risks : [...risks, UNKNOWN_RESULT],
  }
}
