import type { Commands, Run } from '../host'
import { signingCommands } from '../signing/commands'
import { walletConnectCommands } from '../walletconnect/commands'
import { createWallet, signUp } from './createWallet'
import { readDeviceKey } from './deviceKeys'
import * as deviceLink from './deviceLink'
import type { KeyRounds } from './keyRounds'
import { ensurePasskey, login, register } from './passkeys'
import * as recovery from './recovery'
import { recoveryCodeSeen, unseenRecoveryCode } from './recoveryKeys'
import { thresholdSigner } from './thresholdSigner'

export function thresholdCommands(rounds: KeyRounds) {
  const signing = signingCommands(async ({ userId, walletId, wallet }) =>
    thresholdSigner(rounds, userId, Number(walletId ?? wallet?.id)),
  )
  const walletConnect = walletConnectCommands()
  // Without a relay nobody waits for it.
  const follow = (userId: number) => void walletConnect.resume(userId).catch(() => undefined)
  return {
    ...signing,
    ...walletConnect.commands,
    login,
    register,
    ensurePasskey,
    signUp: async (args: Parameters<typeof signUp>[1], run: Run) => signUp(rounds, args, run),
    createWallet: async (args: Parameters<typeof createWallet>[1], run: Run) =>
      createWallet(rounds, args, run),
    async hasLocalShares({ userId, walletId }: { userId: number; walletId: number }) {
      follow(userId) // the app asks this whenever it has loaded the wallets
      const key = await readDeviceKey(userId, walletId)
      return { complete: Boolean(key), addresses: Object.values(key?.addresses ?? {}) }
    },
    // Every export of these two is a command.
    ...recovery,
    ...deviceLink,
    recoveryCodeSeen,
    unseenRecoveryCode,
    // A phone's wallets get what their backup lacks after each sign-in.
    upgradeBoxesToV3: recovery.oneTapBackup,
    // Keys come to a new device by recovery code or device link alone, so there is nothing to fetch.
    async autoRestoreAll({ userId }: { userId: number }) {
      follow(userId) // the app sends this after each sign-in
      return { restored: [] }
    },
    // The authenticator itself uses the hardware key store where there is one.
    enrollSe: async () => null,
    // Passkeys of other devices may stay: they let nobody in without a session or an e-mailed code.
    purgeOldCredsThisAccount: async () => null,
  } satisfies Commands
}
