/*
 * Supplies what happens when somebody taps a name, a card or an unsent message in a room. Most
 * taps navigate to another screen, provided the message body has the fields needed for it;
 * otherwise they do nothing. Unsent messages open a dialog that acts on the chat store.
 */
import { useNavigation } from '@react-navigation/native'
import type { GroupTicker } from '../../api/im'
import { tokenDetailTarget, tokenKeyOf } from '../../chains/tokenKeys'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { showMessage } from '../../ui/dialogs'
import { explainRefusal } from '../compose/explainRefusal'
import type { RoomFacts } from '../compose/roomFacts'
import { joinGroupAndOpen } from '../groups/joinGroupChat'
import type { ChatMessage, ContactBody, GroupBody, LiveBody, TokenBody } from '../store/records'
import { useChat } from '../store/useChat'

type Room = {
  convId: number
  group: boolean
  myId: number
  /**
   * Matters only in a group; a direct chat opens profiles whatever its value.
   */
  profilesOpen: boolean
  peer?: RoomFacts['peer']
}

/** The callbacks for taps on messages. */
export function useRoomTaps({ convId, group, myId, profilesOpen, peer }: Room) {
  const t = useT()
  const navigation = useNavigation()

  // In a group with closed profiles, only the user's own opens. A missing user id counts as
  // somebody else's. From a group, the conversation id goes along to the profile screen.
  function openProfile(userId: number | undefined, handle: string) {
    if (group && !profilesOpen && userId !== myId) {
      void showMessage(t('本群已禁止添加好友'), t('群主开启了禁止群内互加好友,无法查看成员主页'))
      return
    }
    navigation.navigate('Profile', group ? { handle, sourceConvId: convId } : { handle })
  }

  return {
    openProfile,
    openMyProfile: () => navigation.navigate('Profile'),
    onTokenTap({ chain, contract, symbol }: Partial<TokenBody> | GroupTicker) {
      const target = tokenDetailTarget(tokenKeyOf(chain, contract), symbol, { chain })
      if (target) navigation.navigate('TokenDetail', target)
    },
    // Goes through the same check as a tap on a sender, so a shared contact card does not get
    // around the rule of the group.
    onContactTap({ userId, handle }: Partial<ContactBody>) {
      if (handle) openProfile(userId, handle)
    },
    onLiveTap({ code }: Partial<LiveBody>) {
      if (code) navigation.navigate('LiveRoom', { code })
    },
    onGroupTap({ convId: other, title, code }: Partial<GroupBody>) {
      // A card for the room that is already open does nothing.
      if (other && other !== convId) {
        void joinGroupAndOpen(navigation, { convId: other, title: title ?? '', code }, t)
      }
    },
    // Without a reason for failure the message is still waiting for a connection, so the title and
    // text say that instead of reporting an error.
    retry({ clientMsgId, failReason }: ChatMessage) {
      // The result of the new attempt goes to explainRefusal, together with the peer of this room.
      const retry = async () =>
        explainRefusal({ convId, peer }, await useChat.getState().retry(convId, clientMsgId))
      const reason = failReason ?? '连接恢复后会自动发送'
      Alert.alert(t(failReason ? '发送失败' : '还没有发出'), t(reason), [
        { text: t('取消'), style: 'cancel' },
        {
          text: t('删除'),
          style: 'destructive',
          onPress: () => useChat.getState().discard(convId, clientMsgId),
        },
        { text: t('重试'), onPress: () => void retry() },
      ])
    },
  }
}

/**
 * Derived from the hook, so a callback added there appears in this type by itself.
 */
export type RoomTaps = ReturnType<typeof useRoomTaps>
