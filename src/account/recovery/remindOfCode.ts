import { translated } from '../../i18n/i18n'
import { navigationRef } from '../../navigation/navigationRef'
import { Alert } from '../../platform/alert'
import { dropCache, readCache } from '../../platform/cache'
import { DAY } from '../../platform/durations'
import { cacheKey } from '../sessionCache'
import type { WalletRecord } from '../sessionState'
import { accountFunds } from '../settings/accountFunds'

const MIN_FUNDS_USD = 10

/** Reminds the user to write down a recovery code that they skipped, a day later and if there is money to lose. */
export async function remindOfCode(userId: number, wallets: WalletRecord[]): Promise<void> {
  const unproved = cacheKey.codeUnproved(userId)
  const since = await readCache<number>(unproved)
  const funds = accountFunds(wallets.filter(({ scheme }) => scheme === 'dkls23_2of3'))
  if (!since || Date.now() - since < DAY || (funds ?? 0) < MIN_FUNDS_USD) return
  Alert.alert(
    translated('恢复码抄好了吗?'),
    translated('你的钱包里有钱了。手机丢失后,只有恢复码能找回它。没抄下来的话,请现在换一个新的。'),
    [
      { text: translated('已抄好'), onPress: () => void dropCache(unproved) },
      { text: translated('更换恢复码'), onPress: () => navigationRef.navigate('RecoveryBackup') },
    ],
  )
}
