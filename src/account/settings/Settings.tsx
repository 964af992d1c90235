/*
 * Lays out the settings as groups of rows, where most rows just navigate to a screen of their own.
 * A few hold their own logic in components of this folder, and recovery opens through a session
 * action instead of a route. The session also decides whether the backup row carries a warning and
 * whether signing out and deletion are offered. A route parameter can send the user straight on to
 * the device list, and support requests go out through the mail app.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect } from 'react'
import { ScrollView } from 'react-native'
import { BRAND } from '../../i18n/brand'
import { fmtT, useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { openUrl } from '../../platform/links'
import { supportAddress } from '../../platform/settings'
import { buildNumber, otaShortId, system, versionName } from '../../platform/updates'
import { showMessage } from '../../ui/dialogs'
import { Screen } from '../../ui/headers'
import { Row, Rows } from '../../ui/rows'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { cc } from '../../wallet/config/clientConfig'
import { useSession } from '../session'
import { AccountCard } from './AccountCard'
import { AppLockRow } from './AppLockRow'
import { BiometricRow } from './BiometricRow'
import { KeyShareRow } from './KeyShareRow'
import { LanguageRow } from './LanguageRow'
import { SignOutAndDelete } from './SignOutAndDelete'
import { UpdateRow } from './UpdateRow'

/** The settings screen, with links to everything about the account, security and preferences. */
export function Settings() {
  const t = useT()
  const { navigate } = useNavigation()
  // The screen can be opened without parameters, hence the empty object.
  const { sub } = useParams('Settings') ?? {}
  const isSignedIn = useSession((session) => session.user !== null)
  const openRecovery = useSession((session) => session.openRecovery)
  // Counts only wallets known to lack a backup: with backedUp true, false and undefined, the
  // result is 1. A count of 0 removes the note from the backup row, since it is falsy.
  const notBackedUp = useSession(
    ({ wallets }) => wallets.filter(({ backedUp }) => backedUp === false).length,
  )

  // Opened from a warning about an unknown sign-in.
  useEffect(() => {
    // Navigates on top of this screen instead of replacing it, so going back from the devices
    // leads to the settings. It runs again only when sub or navigate changes.
    if (sub === 'devices') navigate('DeviceManage')
  }, [sub, navigate])

  // The update row appears on Android only, and the sign-out group only with a user. The web pages
  // read their addresses from cc() at the moment of the tap, not when the screen is drawn, so they
  // follow the configuration current at that time.
  return (
    <Screen title={t('设置')}>
      <ScrollView contentContainerStyle={{ padding: 16, paddingBottom: 32 }}>
        <AccountCard />
        <Rows title={t('资产与钱包')}>
          <Row title={t('钱包管理')} onPress={() => navigate('WalletManage')} />
          <Row title={t('授权管理')} onPress={() => navigate('Approvals')} />
          <Row title={t('连接 dApp(WalletConnect)')} onPress={() => navigate('WalletConnect')} />
          <Row title={t('地址簿')} onPress={() => navigate('Contacts')} />
        </Rows>

        <Rows title={t('安全与备份')}>
          <KeyShareRow />
          <BiometricRow />
          <Row
            title={t('备份恢复码')}
            note={notBackedUp ? fmtT(t('{n} 个钱包待备份'), { n: notBackedUp }) : undefined}
            onPress={() => navigate('RecoveryBackup')}
          />
          <Row title={t('多设备恢复(扫码)')} onPress={() => navigate('DeviceLink')} />
          <Row title={t('恢复码找回')} onPress={() => openRecovery()} />
          <Row title={t('登记设备')} onPress={() => navigate('DeviceManage')} />
        </Rows>

        <Rows title={t('偏好')}>
          <Row
            title={t('货币单位')}
            note="USD"
            onPress={() =>
              void showMessage(
                t('货币单位'),
                t('当前余额统一按美元(USD)计价,暂不支持切换其他货币。'),
              )
            }
          />
          <AppLockRow />
          <Row
            title={t('推送管理')}
            note={t('到账等钱包通知始终推送,社交和直播可分别关闭')}
            onPress={() => navigate('PushSettings')}
          />
          <Row title={t('消息中心')} onPress={() => navigate('Notifications')} />
          <Row title={t('邀请好友')} onPress={() => navigate('Invite')} />
        </Rows>

        <Rows>
          <LanguageRow />
        </Rows>

        <Rows title={t('关于与帮助')}>
          {system === 'Android' && <UpdateRow />}
          <Row title={t('安全架构说明')} onPress={() => navigate('SecurityInfo')} />
          <Row
            title={t('产品介绍')}
            onPress={() => navigate('DAppBrowser', { url: cc().urls.intro })}
          />
          <Row
            title={t('联系我们')}
            note={supportAddress}
            onPress={() => writeToSupport(t('反馈'))}
          />
          <Row
            title={t('举报与投诉')}
            note={t('我们会在 24 小时内处理')}
            onPress={() => writeToSupport(t('举报'))}
          />
          <Row
            title={t('隐私政策')}
            onPress={() => navigate('DAppBrowser', { url: cc().urls.privacy })}
          />
          <Row
            title={t('服务条款')}
            onPress={() => navigate('DAppBrowser', { url: cc().urls.terms })}
          />
        </Rows>

        {isSignedIn && <SignOutAndDelete />}
        <Text style={[S.emptyText, { marginTop: 12 }]}>{versionLine()}</Text>
      </ScrollView>
    </Screen>
  )
}

/**
 * Gives the version a user can quote to support, such as "v1.2.0 (Android 45)" after the brand and
 * "Wallet". The OTA part is added only when otaShortId returns something, so its absence means
 * that no such id is known. A missing build number is left blank.
 */
function versionLine() {
  const installed = `${BRAND.name} Wallet v${versionName()} (${system} ${buildNumber() ?? ''})`
  return otaShortId() ? `${installed} · OTA ${otaShortId()}` : installed
}

/** Opens a new e-mail to the support. `topic` is already translated. */
function writeToSupport(topic: string) {
  // The subject must be encoded, because spaces, "&" or Chinese characters from the translated
  // topic would otherwise break the mailto address or cut the subject short.
  const subject = encodeURIComponent(`${BRAND.name} Wallet ${topic}`)
  openUrl(`mailto:${supportAddress}?subject=${subject}`).catch(() => {
    // Without an e-mail app, show the address.
    void showMessage(topic, supportAddress)
  })
}
