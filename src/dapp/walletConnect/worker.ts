import { mpc2, signMpc } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'
import { walletRef } from '../../wallet/send/walletRef'

/** A connection request of a DApp. */
export type Proposal = Awaited<ReturnType<typeof pairings.pair>>
export type Pairing = Awaited<ReturnType<typeof pairings.list>>[number]

/** Commands of the WalletConnect client, which runs in the key page. */
export const pairings = {
  pair: (uri: string, userId: number, wallet: WalletRecord) =>
    signMpc().call('wcPair', { uri, userId, wallet: walletRef(wallet) }),
  // Only threshold wallets can be paired, so these don't depend on the active wallet.
  list: () => mpc2.call('wcSessions'),
  approve: (proposalId: number, evmAddress: string) =>
    mpc2.call('wcApprove', { proposalId, evmAddress }),
  reject: (proposalId: number) => mpc2.call('wcReject', { proposalId }),
  disconnect: (topic: string) => mpc2.call('wcDisconnect', { topic }),
}
