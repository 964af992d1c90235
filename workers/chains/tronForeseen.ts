import { bytesToHex } from '@noble/hashes/utils.js'
import {
  readTronTransaction,
  type TronAction,
  tronAddressIn,
} from '../../src/chains/tronTransaction'
import { type Foreseen, UNFORESEEN } from './foreseen'
import { readCall } from './readCall'
import { tronAddress } from './tron'

const hexOf = (address = '') => address && `0x${bytesToHex(tronAddress(address).slice(1))}`
const tokenOf = <Kind extends { token?: string }>(sum: Kind) => ({
  ...sum,
  token: sum.token && tronAddressIn(sum.token),
})

/** What a page's transaction does to the wallet it comes from, by the very bytes that are signed. */
export function foreseeTron(rawDataHex: unknown): Foreseen {
  const action = readTronTransaction(rawDataHex)
  // Others only lend what is locked, or set it free.
  const isPaid = /^(Transfer|Trigger|Freeze)/.test(action.kind)
  return foreseeTronCall(isPaid ? action : { ...action, sun: undefined })
}

/** This chain tries nothing out: what a call does not say nobody can tell. */
export function foreseeTronCall(
  action: Pick<TronAction, 'owner' | 'to' | 'contract' | 'data' | 'sun' | 'asset'>,
): Foreseen {
  const { owner, to, contract, data = '', sun, asset } = action
  const call = {
    from: hexOf(owner),
    to: hexOf(contract ?? to),
    data: `0x${data.replace(/^0x/, '')}`,
    value: sun,
  }
  const { isAll, changes, rights, recipients, risks } = readCall(call)
  return {
    changes: [
      ...changes.map(tokenOf),
      ...(asset ? [{ token: asset.id, units: String(-asset.units) }] : []),
    ],
    rights: rights.map((right) => ({ ...tokenOf(right), spender: tronAddressIn(right.spender) })),
    recipients: recipients.map(tronAddressIn),
    risks: isAll ? risks : [...risks, UNFORESEEN],
  }
}
