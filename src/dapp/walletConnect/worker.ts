import { signMpc } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'
import { walletRef } from '../../wallet/send/walletRef'

/** An outside DApp that asks to be connected. */
export type Proposal = {
  proposalId: string | number
  dappName: string
  dappUrl: string
  dappIcon?: string
  /** Numbers of EVM chains. */
  chains: readonly (number | string)[]
}

export type Pairing = { topic: string; name: string; url: string; icon?: string }

/** The WalletConnect client lives with the keys; these are the things it can be asked to do. */
export const pairings = {
  pair: (uri: string, userId: number | string, wallet: WalletRecord) =>
    signMpc().call<Proposal>('wcPair', { uri, userId, wallet: walletRef(wallet) }, 40_000),
  approve: (proposalId: Proposal['proposalId'], evmAddress: string) =>
    signMpc().call('wcApprove', { proposalId, evmAddress }, 30_000),
  reject: (proposalId: Proposal['proposalId']) =>
    signMpc().call('wcReject', { proposalId }, 20_000),
  list: async () => (await signMpc().call<Pairing[] | null>('wcSessions', {}, 20_000)) ?? [],
  disconnect: (topic: string) => signMpc().call('wcDisconnect', { topic }, 20_000),
}
