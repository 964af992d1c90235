type Rule = {
  /** The app's timeout. The page stops signing and sending well before. */
  seconds: number
  /** Needs a connection to the service, and the wallet's keys on this device. */
  signs?: true
  /** May have moved money even if the response is lost. */
  pays?: true
}

const SIGNS = { signs: true } as const
const PAYS = { seconds: 180, signs: true, pays: true } as const

/** The app and the key pages share these timeouts. */
const rules = {
  login: { seconds: 45 },
  register: { seconds: 180 },

  createWallet: { seconds: 180 },
  createLocalWallet: { seconds: 120 },
  importDiscover: { seconds: 60 },
  importTarget: { seconds: 30 },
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
  unseenRecoveryCode: { seconds: 120 },
  recoveryCodeSeen: { seconds: 30 },
  autoRestoreAll: { seconds: 120 },

  deviceLinkStartReceive: { seconds: 30 },
  deviceLinkReceive: { seconds: 30 },
  deviceLinkComputeSas: { seconds: 15 },
  deviceLinkSend: { seconds: 120 },

  getReady: { seconds: 60 },
  send: PAYS,
  paymentSeen: { seconds: 30 },
  sendOn: { seconds: 30 },
  evmCall: PAYS,
  solSwap: PAYS,
  evmSimulate: { seconds: 10 }, // the sheet waits for it
  solSimulate: { seconds: 10 },
  suiSimulate: { seconds: 10 },
  tronSimulate: { seconds: 10 },
  tokenDecimals: { seconds: 20 },
  solSignTransaction: PAYS,
  suiSignTransaction: PAYS,
  sendSuiNft: PAYS,
  tronSwap: { ...PAYS, seconds: 240 }, // waits until the approval is confirmed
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
} satisfies Record<string, Rule>

export type CommandName = keyof typeof rules
export const keyCommands: Record<CommandName, Rule> = rules
