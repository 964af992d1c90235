/*
 * Decides whether the current wallet may sign and registers that decision with the key bridge,
 * separately for threshold and private-key wallets. A refusal is a message and null means
 * permission. The guards receive a getter instead of a state, so they judge the session as it is
 * when they are called.
 */
import { getChain } from '../chains/catalogue'
import { translated } from '../i18n/i18n'
import { setSignGuard, setSignGuardPk } from './keys/bridge'
import type { SessionState } from './sessionState'

type Signer = Pick<SessionState, 'offline' | 'wallet'>

const OFFLINE = '网络不可用,当前为只读状态,联网后才能转账和兑换。'
const NO_SHARE = '本设备未持有该钱包的密钥分片,无法发起交易。请先恢复钱包。'
const NO_PRIVATE_KEY =
  '本设备没有该链的私钥,无法在此转账或签名。请导入该钱包对应链的私钥或助记词后再操作。'

/** Why a threshold wallet must not sign now. Keys that were not looked for yet count as present. */
export function thresholdRefusal({ offline, wallet }: Signer): string | null {
  if (offline) return OFFLINE
  return wallet?.hasLocalShare === false ? NO_SHARE : null
}

/** Why a private-key wallet must not run a signing command now. */
export function privateKeyRefusal(
  { offline, wallet }: Signer,
  command: string,
  args: unknown,
): string | null {
  if (offline) return OFFLINE
  // An unknown key list lets the command pass, whereas an empty list is truthy and goes on to be
  // refused below.
  if (wallet?.scheme !== 'privatekey' || !wallet.signableFamilies) return null
  const { chain } = (args ?? {}) as { chain?: string }
  return wallet.signableFamilies.includes(familyOf(command, chain)) ? null : NO_PRIVATE_KEY
}

function familyOf(command: string, chain?: string): string {
  // Only here does the chain argument count. A missing or unknown chain is treated as EVM.
  if (command === 'send') return getChain(chain)?.family ?? 'EVM'
  if (command.startsWith('sol')) return 'SOL'
  if (command.startsWith('tron')) return 'TRX'
  if (command.startsWith('btc')) return 'BTC'
  // Whatever has no known prefix needs EVM keys: personalSign is refused with only TRX keys, even
  // if its chain is TRX.
  return /^(sui|sendSui)/.test(command) ? 'SUI' : 'EVM'
}

export function installSignGuards(session: () => SessionState): void {
  const translateRefusal = (refusal: string | null) => refusal && translated(refusal)
  setSignGuard(() => translateRefusal(thresholdRefusal(session())))
  setSignGuardPk((command, args) => translateRefusal(privateKeyRefusal(session(), command, args)))
}
