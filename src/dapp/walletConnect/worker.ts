import { mpc2, signMpc } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'
import { walletRef } from '../../wallet/send/walletRef'

/** An outside DApp that asks to be connected. */
export type Proposal = Awaited<ReturnType<typeof pairings.pair>>
export type Pairing = Awaited<ReturnType<typeof pairings.list>>[number]

/** The WalletConnect client lives with the keys; these are the things it can be asked to do. */
export const pairings = {
  pair: (uri: string, userId: number, wallet: WalletRecord) =>
    signMpc().call('wcPair', { uri, userId, wallet: walletRef(wallet) }),
  // Only threshold wallets are ever paired, whichever wallet is active.
  list: () => mpc2.call('wcSessions'),
  approve: (proposalId: number, evmAddress: string) =>
    mpc2.call('wcApprove', { proposalId, evmAddress }),
  reject: (proposalId: number) => mpc2.call('wcReject', { proposalId }),
  disconnect: (topic: string) => mpc2.call('wcDisconnect', { topic }),
}
