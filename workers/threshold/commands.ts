import type { Commands, Run } from '../host'
import { signingCommands } from '../signing/commands'
import { walletConnectCommands } from '../walletconnect/commands'
import { createWallet } from './createWallet'
import { lockedShare, readDeviceKey } from './deviceKeys'
import * as deviceLink from './deviceLink'
import { exportPrivateKeys, keepCodeParts } from './exportKeys'
import type { KeyRounds } from './keyRounds'
import { login, register } from './passkeys'
import * as recovery from './recovery'
import { recoveryCodeSeen, unseenRecoveryCode } from './recoveryKeys'
import { thresholdSigner } from './thresholdSigner'

export function thresholdCommands(rounds: KeyRounds) {
  const signing = signingCommands(
    async ({ userId, walletId, wallet }) =>
      thresholdSigner(rounds, userId, Number(walletId ?? wallet?.id)),
    { fetchKeys: lockedShare },
  )
  const walletConnect = walletConnectCommands()
  return {
    ...signing,
    ...walletConnect.commands,
    login,
    register,
    createWallet: async (args: Parameters<typeof createWallet>[1], run: Run) =>
      createWallet(rounds, args, run),
    async hasLocalShares({ userId, walletId }: { userId: number; walletId: number }) {
      const key = await readDeviceKey(userId, walletId)
      return { complete: Boolean(key), addresses: Object.values(key?.addresses ?? {}) }
    },
    // Every export of these two modules is a command.
    ...recovery,
    ...deviceLink,
    exportPrivateKeys,
    recoveryCodeSeen,
    unseenRecoveryCode,
    // Called after each sign-in. Adds missing backups.
    upgradeBoxesToV3: recovery.oneTapBackup,
    /** Called whenever the app has loaded the wallets. Restores everything that this device needs. */
    async autoRestoreAll({ userId }: { userId: number }) {
      // Don't wait for it, because the relay may be unavailable.
      void walletConnect.resume(userId).catch(() => undefined)
      await keepCodeParts(userId)
    },
  } satisfies Commands
}
