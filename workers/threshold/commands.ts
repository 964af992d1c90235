import type { Commands } from '../host'
import { signingCommands } from '../signing/commands'
import { walletConnectCommands } from '../walletconnect/commands'
import { createWallet } from './createWallet'
import { readDeviceKey } from './deviceKeys'
import * as deviceLink from './deviceLink'
import type { KeyRounds } from './keyRounds'
import { ensurePasskey, login, register } from './passkeys'
import * as recovery from './recovery'
import { thresholdSigner } from './thresholdSigner'

export function thresholdCommands(rounds: KeyRounds) {
  const signing = signingCommands(async ({ userId, walletId, wallet }) =>
    thresholdSigner(rounds, userId, Number(walletId ?? wallet?.id)),
  )
  const walletConnect = walletConnectCommands(signing)
  return {
    ...signing,
    ...walletConnect.commands,
    login,
    register,
    ensurePasskey,
    createWallet: async (args: Parameters<typeof createWallet>[1]) => createWallet(rounds, args),
    async hasLocalShares({ userId, walletId }: { userId: number; walletId: number }) {
      // The app asks for each wallet when it has loaded them.
      walletConnect.resume(userId).catch(() => undefined) // without a relay nobody waits for it
      return { complete: Boolean(await readDeviceKey(userId, walletId)) }
    },
    // Every export of these two is a command.
    ...recovery,
    ...deviceLink,
    // A phone's wallets get what their backup lacks after each sign-in.
    upgradeBoxesToV3: recovery.oneTapBackup,
    // Keys come to a new device by recovery code or device link alone, so there is nothing to fetch.
    autoRestoreAll: async () => ({ restored: [] }),
    // The authenticator itself uses the hardware key store where there is one.
    enrollSe: async () => null,
    // Passkeys of other devices go on working: their owner signs them out in the device list.
    purgeOldCredsThisAccount: async () => null,
  } satisfies Commands
}
