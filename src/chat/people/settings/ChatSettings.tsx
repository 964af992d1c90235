/*
 * Shows the settings of one direct chat and opens the dialogs for them. `ChatSettings` reads the
 * chat id from the route, and `Settings` takes the peer and the remark from the chat store. The
 * groups in common are loaded separately, and the first drawing with a known peer waits for them.
 * A single `layer` state opens either the remark dialog or the friend sheet, so the two can't be
 * open together. `BurnSwitch` and `DangerZone` get only ids and send their own requests.
 */
import { useRef, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { type GroupSummary, Im } from '../../../api/im'
import type { UserBrief } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { useParams } from '../../../navigation/useParams'
import { useStack } from '../../../navigation/useStack'
import { showMessage } from '../../../ui/dialogs'
import { Icon } from '../../../ui/Icon'
import { ItemRow } from '../../../ui/ItemRow'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Row, Rows } from '../../../ui/rows'
import { Spinner } from '../../../ui/ScreenFrame'
import { color, S } from '../../../ui/theme'
import { useBusy } from '../../../ui/useBusy'
import { answerOf, useFreshLoad } from '../../../ui/useLoad'
import { ContactPickSheet } from '../../groups/ContactPickSheet'
import { TextDialog } from '../../groups/info/TextDialog'
import { ChatAvatar } from '../../room/ChatAvatar'
import { membersText } from '../../room/membersText'
import { chatOf } from '../../store/conversationEdits'
import { useChat } from '../../store/useChat'
import { PeopleScreen } from '../PeopleScreen'
import { personName } from '../people'
import { BurnSwitch } from './BurnSwitch'
import { NoticeSwitches } from './chatRows'
import { DangerZone } from './DangerZone'

/** The settings of a direct chat. */
export function ChatSettings() {
  const { convId } = useParams('ChatSettings')
  return (
    <PeopleScreen title="聊天设置">
      <Settings convId={convId} />
    </PeopleScreen>
  )
}

function Settings({ convId }: { convId: number }) {
  const t = useT()
  const navigation = useStack()
  // The chat or its peer can be missing, so the title falls back from the remark to the name and
  // then to a generic word.
  const { peer, remark } = useChat(chatOf(convId)) ?? {}
  // The profile is opened by handle. Without one, the card at the top has no role, press handler
  // or arrow.
  const handle = peer?.handle
  const [layer, setLayer] = useState<'remark' | 'friends'>()
  const { run } = useBusy()
  const close = () => setLayer(undefined)
  // Keyed by the peer, with `null` while there is none. A failed load isn't shown: the row for the
  // groups is just missing.
  const { load } = useFreshLoad(
    peer ? String(peer.userId) : null,
    async () => (await Im.sharedGroups(peer?.userId ?? 0)).groups ?? [],
    'shared groups',
  )
  // A ref, because setting it must not cause another render. Once it is set, a later load keeps
  // the page in place instead of swapping it for the spinner.
  const isDrawn = useRef(false)

  const recommend = (friends: UserBrief[]) =>
    run(async () => {
      // Closes the sheet before the first card is sent, so it is gone even if a card is refused.
      close()
      // Sends one card after the other, in the order of `friends`, and stops at the first refusal.
      // If the second of three is refused, the first stays sent, the third isn't tried, and the
      // screen remains open with a message.
      for (const friend of friends) {
        const sent = await useChat.getState().sendContact(convId, friend)
        // A text means that the card was sent; anything else carries the reason in `refused`.
        if (typeof sent !== 'string') return void showMessage('无法发送', sent.refused)
      }
      navigation.goBack() // to show the new cards
    })

  // Waits for all data, because late rows would move the others during a tap.
  if (peer && load.status === 'loading' && !isDrawn.current) return <Spinner />
  isDrawn.current = true
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <ItemRow
        role={handle ? 'button' : undefined}
        face={<PersonAvatar person={peer ?? {}} size={56} />}
        title={remark || personName(peer ?? {}) || t('聊天')}
        about={handle && `@${handle}`}
        onPress={handle ? () => navigation.navigate('Profile', { handle }) : undefined}
        style={S.card}
      >
        {!!handle && <Icon name="chevron-right" size={17} color={color.faint} />}
      </ItemRow>
      <Rows>
        <Row
          title={t('设置备注')}
          value={remark || t('未设置')}
          onPress={() => setLayer('remark')}
        />
        <SharedGroups groups={answerOf(load) ?? []} />
        <Row
          title={t('推荐好友')}
          value={t('把好友名片推荐给 TA')}
          onPress={() => setLayer('friends')}
        />
      </Rows>
      <Rows>
        <NoticeSwitches convId={convId} />
        <BurnSwitch convId={convId} />
      </Rows>
      <DangerZone convId={convId} peerId={peer?.userId} />
      {layer === 'remark' && (
        <TextDialog
          convId={convId}
          field="remark"
          text={remark ?? ''}
          heading="设置备注"
          placeholder="备注名(仅自己可见)"
          onClose={close}
          onSaved={close}
        />
      )}
      <ContactPickSheet
        visible={layer === 'friends'}
        onClose={close}
        onPicked={recommend}
        excludeUserId={peer?.userId}
      />
    </ScrollView>
  )
}

/** Groups in common. Renders nothing without any. */
function SharedGroups({ groups }: { groups: GroupSummary[] }) {
  const t = useT()
  const { navigate } = useStack()
  // The row with the count toggles the groups beneath it, which start folded.
  const [isOpen, setIsOpen] = useState(false)
  // Comes after the hooks, because the list can change between empty and filled, and React needs
  // the same hooks in each render.
  if (groups.length === 0) return null
  return (
    <>
      <Row title={t('共同群聊')} value={String(groups.length)} onPress={() => setIsOpen(!isOpen)} />
      {isOpen &&
        groups.map(({ convId, title, avatarUrl, memberCount }) => (
          <ItemRow
            key={convId}
            role="button"
            face={<ChatAvatar url={avatarUrl} size={36} />}
            title={title || t('群聊')}
            about={membersText(t, memberCount)}
            onPress={() => navigate('ChatRoom', { convId, title, type: 'group' })}
            style={{ paddingVertical: 8 }}
          />
        ))}
    </>
  )
}

const styles = StyleSheet.create({
  page: { padding: 16, paddingBottom: 40 },
})
