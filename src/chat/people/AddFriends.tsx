/*
 * Offers the ways to add a friend: a search by name and, while the search field is blank, rows for
 * requests, scanning, the user's QR code and sharing a link. Entries is the child of PeopleSearch,
 * which shows it in place of an empty list; no known people are passed here, so it appears until
 * the user types. A found person and a scanned handle both lead to the Profile screen, the scanned
 * one in lower case, so Bob_1 opens bob_1.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Keyboard, View } from 'react-native'
import { Social } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { shareText } from '../../platform/links'
import { profileHost } from '../../platform/settings'
import { showMessage } from '../../ui/dialogs'
import { MenuRow } from '../../ui/MenuRow'
import { useBusy } from '../../ui/useBusy'
import { NewFriendsRow } from './NewFriendsRow'
import { PeopleScreen } from './PeopleScreen'
import { PeopleSearch } from './PeopleSearch'
import { PersonScanner } from './PersonScanner'

/** Adds friends by name, QR code or link. */
export function AddFriends() {
  const { navigate } = useNavigation()
  return (
    <PeopleScreen title="添加朋友">
      <PeopleSearch onPress={({ handle }) => navigate('Profile', { handle })}>
        <Entries />
      </PeopleSearch>
    </PeopleScreen>
  )
}

function Entries() {
  const t = useT()
  const { navigate } = useNavigation()
  const [isScanning, setIsScanning] = useState(false)
  const { run } = useBusy()

  // The profile is requested on each tap. A failed request becomes null, so it ends in the same
  // message as a profile without a handle, and nothing is shared. For the handle alice the shared
  // link ends in /u/alice.
  const shareProfile = () =>
    run(async () => {
      const response = await Social.profile().catch(() => null)
      const handle = response?.profile?.handle
      if (!handle) return void showMessage('加载失败,请检查网络后重试')
      // Closing the share sheet is no error.
      await shareText(`${t('加我为好友')} ${profileHost}/u/${handle}`).catch(() => {})
    })

  return (
    <>
      <View style={{ paddingHorizontal: 16 }}>
        <NewFriendsRow subtitle={t('查看谁想加你为好友')} />
        <MenuRow
          icon="scan"
          title={t('扫一扫')}
          subtitle={t('扫描好友的二维码名片')}
          onPress={() => {
            // The search field may still have the focus, so its keyboard is put away before the
            // scanner appears.
            Keyboard.dismiss()
            setIsScanning(true)
          }}
        />
        <MenuRow
          icon="qr"
          title={t('我的二维码')}
          subtitle={t('让朋友扫码加你')}
          onPress={() => navigate('MyQrCode')}
        />
        <MenuRow
          icon="share"
          title={t('分享我的主页')}
          subtitle={t('把你的主页链接发给朋友')}
          onPress={shareProfile}
        />
      </View>
      <PersonScanner
        visible={isScanning}
        onClose={() => setIsScanning(false)}
        onHandle={(handle) => navigate('Profile', { handle: handle.toLowerCase() })}
      />
    </>
  )
}
