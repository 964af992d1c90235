import { navigationRef } from '../../navigation/navigationRef'
import { Alert } from '../../platform/alert'
import { useSession, type WalletRecord } from '../session'

type Translate = (text: string) => string

/** Offers the ways to use a wallet on this phone. */
export function promptEnableHere(t: Translate, scheme: WalletRecord['scheme'] | undefined): void {
  // Private keys have no backup in the service. Only the user has them.
  if (scheme === 'privatekey') {
    useSession.getState().openOnboarding('import')
    return
  }
  Alert.alert(t('在本机启用钱包'), t('用另一台能转账的手机扫码,或输入恢复码。'), [
    { text: t('用旧手机扫码(推荐)'), onPress: openDeviceLink },
    { text: t('输入恢复码'), onPress: openRecovery },
    { text: t('取消'), style: 'cancel' },
  ])
}

/** Explains that this phone has no passkey of the account, and offers the same ways. */
export function promptNoPasskey(t: Translate): void {
  Alert.alert(
    t('这台手机还不能完成这一步'),
    t('你的钱包是在另一台手机上创建的。用旧手机扫码,或输入恢复码,就能在这台手机上使用。'),
    [
      { text: t('用旧手机扫码'), onPress: openDeviceLink },
      { text: t('输入恢复码'), onPress: openRecovery },
      { text: t('稍后'), style: 'cancel' },
    ],
  )
}

function openDeviceLink() {
  if (navigationRef.isReady()) navigationRef.navigate('DeviceLink', { lacksKeys: true })
}

const openRecovery = () => useSession.getState().openRecovery()
