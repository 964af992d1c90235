import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { FlatList, Keyboard, ScrollView, View } from 'react-native'
import { NameCard } from '../../account/NameCard'
import { Social } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { ScannerModal } from '../../links/ScannerModal'
import { routeSocialScan } from '../../links/scanRouting'
import { Alert } from '../../platform/alert'
import { shareText } from '../../platform/links'
import { profileHost } from '../../platform/settings'
import { MenuRow } from '../../ui/MenuRow'
import { LoadNote } from '../../ui/Note'
import { overList, SearchField } from '../../ui/SearchField'
import { useBusy } from '../../ui/useBusy'
import { scannedHandle } from '../list/scannedHandle'
import { useChat } from '../store/useChat'
import { OwnScreen } from './OwnScreen'
import { StrangerRow } from './StrangerRow'
import { useAskFriend } from './useAskFriend'
import { useUserSearch } from './useUserSearch'

/** Every way to become friends: by name, by code, by link. */
export function AddFriends() {
  return (
    <OwnScreen title="添加朋友">
      <Search />
    </OwnScreen>
  )
}

function Search() {
  const t = useT()
  const { navigate } = useNavigation()
  const [text, setText] = useState('')
  const { users, status, retry } = useUserSearch(text)
  const asking = useAskFriend()

  return (
    <>
      <SearchField
        value={text}
        onChangeText={setText}
        placeholder={t('搜索用户名或昵称')}
        style={overList}
      />
      {text.trim() ? (
        <FlatList
          data={users}
          extraData={asking}
          keyExtractor={({ userId }) => String(userId)}
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode="on-drag"
          ListEmptyComponent={
            <LoadNote
              icon="search"
              load={{ status }}
              empty={t('没有找到相关用户')}
              onRetry={retry}
            />
          }
          renderItem={({ item }) => (
            <StrangerRow
              person={item}
              asking={asking}
              onPress={() => {
                Keyboard.dismiss()
                navigate('Profile', { handle: item.handle })
              }}
            />
          )}
        />
      ) : (
        <Entries />
      )}
    </>
  )
}

function Entries() {
  const t = useT()
  const navigation = useNavigation()
  const friendRequests = useChat((chat) => chat.friendReqCount)
  const [isScanning, setIsScanning] = useState(false)
  const { run } = useBusy()

  useFocusEffect(useCallback(() => void useChat.getState().loadFriendReqCount(), []))

  function openScanned(text: string) {
    const handle = scannedHandle(text)?.toLowerCase()
    if (handle) navigation.navigate('Profile', { handle })
    else Alert.alert(t('无法识别'), t('未识别到用户或群二维码'))
  }

  const shareProfile = () =>
    run(async () => {
      const answer = await Social.profile().catch(() => null)
      const handle = answer?.profile?.handle
      if (!handle) return Alert.alert(t('加载失败,请检查网络后重试'))
      // Whoever closes the system's sheet has changed their mind.
      await shareText(`${t('加我为好友')} ${profileHost}/u/${handle}`).catch(() => {})
    })

  return (
    <ScrollView keyboardShouldPersistTaps="handled">
      <NameCard />
      <View style={{ paddingHorizontal: 16 }}>
        <MenuRow
          icon="user-plus"
          title={t('新的朋友')}
          subtitle={t('查看谁想加你为好友')}
          count={friendRequests}
          onPress={() => navigation.navigate('FriendRequests')}
        />
        <MenuRow
          icon="scan"
          title={t('扫一扫')}
          subtitle={t('扫描好友的二维码名片')}
          onPress={() => {
            Keyboard.dismiss()
            setIsScanning(true)
          }}
        />
        <MenuRow
          icon="qr"
          title={t('我的二维码')}
          subtitle={t('让朋友扫码加你')}
          onPress={() => navigation.navigate('MyQrCode')}
        />
        <MenuRow
          icon="share"
          title={t('分享我的主页')}
          subtitle={t('把你的主页链接发给朋友')}
          onPress={shareProfile}
        />
      </View>
      <ScannerModal
        visible={isScanning}
        title="扫一扫"
        allowAlbum
        onClose={() => setIsScanning(false)}
        onRaw={(text) => routeSocialScan(text, navigation)}
        onResult={openScanned}
      />
    </ScrollView>
  )
}
