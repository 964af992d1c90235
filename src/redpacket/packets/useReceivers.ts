/*
 * Lists the wallets that can take a balance and picks one. Addresses come from the active wallet
 * and from the service, and each is matched with the session's wallets to find one that can sign
 * for it. The choice is kept as an address and looked up in the current list on each render, so it
 * falls back if that address is gone.
 */
import { useState } from 'react'
import { ownAddress, receivingAddress } from '../../account/checkedAddresses'
import { useSession, type WalletRecord } from '../../account/session'
import { type RedpacketBalance, Rp } from '../../api/redpacket'
import { normalAddress } from '../../chains/tokenKeys'
import { answerOf, useLoad } from '../../ui/useLoad'
import { walletWith } from '../usePayee'

export type Receiver = {
  address: string
  wallet?: WalletRecord
  /** Why this wallet can't receive the withdrawal now. */
  problem?: 'viewOnly' | 'tooNew'
}

/** Returns the wallets to which a balance can be withdrawn. The active one is preselected if possible. */
export function useReceivers({ chain, tokenId }: RedpacketBalance) {
  const active = useSession((session) => session.wallet)
  const wallets = useSession((session) => session.wallets)
  const [wanted, choose] = useState('')
  const { load, retry } = useLoad(`${chain} ${tokenId}`, () => Rp.addresses(chain, tokenId))
  const { addresses = [], tooNew = [] } = answerOf(load) ?? {}

  const current = receivingAddress(active, chain)
  const all = [current, ...addresses]
  // Drops empty addresses and later duplicates, so the active wallet's address stays first: A, B,
  // A becomes A, B.
  const different = all.filter(
    (address, index) => address && index === all.findIndex((other) => isSame(other, address)),
  )
  const list = different.map((address): Receiver => {
    // The receiving wallet has to sign the withdrawal.
    const signer = [active, ...wallets].find((wallet) => isSame(ownAddress(wallet, chain), address))
    const wallet = signer ?? walletWith(wallets, address)
    // Without a signer the age doesn't matter, so viewOnly takes precedence over tooNew.
    if (!signer) return { address, wallet, problem: 'viewOnly' }
    const isTooNew = tooNew.some((other) => isSame(other, address))
    return { address, wallet, problem: isTooNew ? 'tooNew' : undefined }
  })
  // An explicit choice is kept even if it has a problem.
  const chosen: Receiver | undefined =
    list.find(({ address }) => address === wanted) ??
    list.find(({ problem }) => !problem) ??
    list[0]
  return { list, chosen, choose, status: load.status, retry }
}

const isSame = (one: string, other: string) => normalAddress(one) === normalAddress(other)
