import type { privateKeyCommands } from './privatekey/commands'
import type { thresholdCommands } from './threshold/commands'

/** What the two pages can do, as the app sees it. */
export type ThresholdCommands = ReturnType<typeof thresholdCommands>
export type PrivateKeyCommands = typeof privateKeyCommands
export type CommandName = keyof ThresholdCommands | keyof PrivateKeyCommands

/** Where a page keeps the records of an account's payments: a name that both pages may use. */
export const paymentsItem = (userId: number) => `pk:payments:${userId}:`

/**
 * Why a payment was not signed: the same one before may still count, or this one would set another free.
 * The app asks its owner, and sends the command once more with `again`.
 */
export const PAID_BEFORE =
  '同样的付款之前已经签名,可能还会到账,即使记录里显示失败。继续的话,两笔都可能付出去。请先查看交易记录。'
export const WAITS_FOR_THIS =
  '之前有一笔转账还没上链,这一笔成功后它也会到账。两笔都要付,请再确认一次。'

/** The balance does not pay for both the amount and the fee. */
export const TOO_LITTLE = '余额不足,或不够支付网络手续费'

type Rule = {
  /** How long the app waits for the answer. The page stops signing and sending well before. */
  seconds: number
  /** Only with a line to the service and with the wallet's keys on this device. */
  signs?: true
  /** May have moved money although no answer came. */
  pays?: true
}

const SIGNS = { signs: true } as const
const PAYS = { seconds: 180, signs: true, pays: true } as const

/** Plain data for both sides: the app waits by it, the pages give up by it. */
export const keyCommands: Record<CommandName, Rule> = {
  login: { seconds: 45 },
  register: { seconds: 180 },
  ensurePasskey: { seconds: 120 },
  enrollSe: { seconds: 60 },
  purgeOldCredsThisAccount: { seconds: 60 },

  signUp: { seconds: 180 },
  createWallet: { seconds: 180 },
  createLocalWallet: { seconds: 120 },
  importDiscover: { seconds: 60 },
  importCommit: { seconds: 120 },
  hasLocalShares: { seconds: 15 },
  reproveAllPk: { seconds: 180 },
  exportMnemonic: { seconds: 120 },
  exportPrivateKeys: { seconds: 120 },

  setupRecovery: { seconds: 180 },
  genRecoveryCode: { seconds: 180 },
  addRecoveryToAllWallets: { seconds: 180 },
  oneTapBackup: { seconds: 180 },
  upgradeBoxesToV3: { seconds: 180 },
  prepareRotate: { seconds: 180 },
  restoreAllV2: { seconds: 300 },
  unseenRecoveryCode: { seconds: 30 },
  recoveryCodeSeen: { seconds: 30 },
  autoRestoreAll: { seconds: 120 },

  deviceLinkStartReceive: { seconds: 30 },
  deviceLinkReceive: { seconds: 30 },
  deviceLinkComputeSas: { seconds: 15 },
  deviceLinkSend: { seconds: 120 },

  send: PAYS,
  paymentSeen: { seconds: 30 },
  evmCall: PAYS,
  solSwap: PAYS,
  evmForesee: { seconds: 10 }, // the sheet waits for it
  solForesee: { seconds: 5 },
  suiForesee: { seconds: 10 },
  tronForesee: { seconds: 5 },
  tokenDecimals: { seconds: 20 },
  solSignTransaction: PAYS,
  suiSignTransaction: PAYS,
  sendSuiNft: PAYS,
  tronSwap: { ...PAYS, seconds: 240 }, // an approval comes first and has to settle
  tronBroadcast: { seconds: 60, pays: true },
  revoke: { seconds: 180, ...SIGNS },
  evmSign: { seconds: 180, ...SIGNS },
  personalSign: { seconds: 120, ...SIGNS },
  messageSigner: { seconds: 20 },
  signTypedData: { seconds: 120, ...SIGNS },
  solSignMessage: { seconds: 120, ...SIGNS },
  suiSignMessage: { seconds: 120, ...SIGNS },
  tronSignTx: { seconds: 120, ...SIGNS },
  btcSignMessage: { seconds: 120, ...SIGNS },

  wcPair: { seconds: 40 },
  wcApprove: { seconds: 30, ...SIGNS },
  wcReject: { seconds: 20 },
  wcSessions: { seconds: 20 },
  wcDisconnect: { seconds: 20 },
}
