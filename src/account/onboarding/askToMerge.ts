import { fmtT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { useSession, type WalletAddress } from '../session'

const listed = (families: string[]) =>
  [...new Set(families)].join(' / ').replace('BTC_TR', 'BTC Taproot')

/**
 * Asks whether to add a key to the wallet that already has some of its addresses. Returns null if the user
 * cancels the import.
 */
export async function askToMerge(
  { walletId, joining }: { walletId: number; joining: WalletAddress[] },
  t: (text: string) => string,
): Promise<boolean | null> {
  // The list was just reloaded, so the keys may not have been checked yet.
  await useSession.getState().ensureShareChecked(walletId)
  const wallet = useSession.getState().wallets.find(({ id }) => id === walletId)
  const covered = joining.map(({ family }) => family)
  const signable = [...covered, ...(wallet?.signableFamilies ?? [])]
  const rest = (wallet?.addressList ?? [])
    .map(({ family }) => family)
    .filter(
      (family) => !signable.includes(family) && !(family === 'BTC_TR' && signable.includes('BTC')),
    )

  const message = rest.length
    ? '检测到该私钥对应的地址,是你钱包【{w}】的 {cover} 地址。并入后本设备可签 {cover};其余链({rest})在本设备仍为只读,需再导入对应私钥或助记词。'
    : '检测到该私钥对应的地址,是你钱包【{w}】的 {cover} 地址。并入后本设备可签 {cover}。'
  const names = { w: wallet?.label ?? '', cover: listed(covered), rest: listed(rest) }
  return new Promise((resolve) => {
    Alert.alert(
      t('并入已有钱包?'),
      fmtT(t(message), names),
      [
        { text: `${t('并入')} ${names.w}`, onPress: () => resolve(true) },
        { text: t('作为独立钱包导入'), onPress: () => resolve(false) },
        { text: t('取消'), style: 'cancel', onPress: () => resolve(null) },
      ],
      { cancelable: true, onDismiss: () => resolve(null) },
    )
  })
}
