const STANDARD = 180_000

/** How long the app waits for the answer of a command, in milliseconds; the rest get the standard. */
const LIMITS: Record<string, number> = {
  login: 45_000,
  ensurePasskey: 120_000,
  restoreAllV2: 300_000,
  purgeOldCredsThisAccount: 60_000,
  autoRestoreAll: 120_000,
  enrollSe: 60_000,
  deviceLinkStartReceive: 30_000,
  deviceLinkReceive: 30_000,
  deviceLinkComputeSas: 15_000,
  deviceLinkSend: 120_000,
  exportMnemonic: 60_000,
  exportPrivateKeys: 60_000,
  createLocalWallet: 120_000,
  importDiscover: 60_000,
  importCommit: 120_000,
  hasLocalShares: 15_000,
  personalSign: 120_000,
  signTypedData: 120_000,
  tronSwap: 240_000,
  solSignMessage: 120_000,
  tronSignTx: 120_000,
  suiSignMessage: 120_000,
  btcSignMessage: 120_000,
  tronBroadcast: 60_000,
  wcPair: 40_000,
  wcApprove: 30_000,
  wcReject: 20_000,
  wcSessions: 20_000,
  wcDisconnect: 20_000,
}

export const limitOf = (command: string): number => LIMITS[command] ?? STANDARD
