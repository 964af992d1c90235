import { useRef, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { Im } from '../../../api/im'
import type { UserBrief } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import type { RouteParams } from '../../../navigation/routes'
import { useStack } from '../../../navigation/useStack'
import { Row, Rows, SwitchRow } from '../../../ui/rows'
import { Spinner } from '../../../ui/ScreenFrame'
import { useBusy } from '../../../ui/useBusy'
import { answerOf, useFreshLoad } from '../../../ui/useLoad'
import { say } from '../../actions/say'
import { ContactPickSheet } from '../../groups/ContactPickSheet'
import { TextDialog } from '../../groups/info/TextDialog'
import { useChat } from '../../store/useChat'
import { OwnScreen } from '../OwnScreen'
import { BurnSwitch } from './BurnSwitch'
import { LastSteps } from './LastSteps'
import { PeerCard } from './PeerCard'
import { SharedGroups } from './SharedGroups'

type Props = { route: { params: RouteParams['ChatSettings'] } }

/** What the user sets about a direct chat and the one on the other side. */
export function ChatSettings({ route: { params } }: Props) {
  return (
    <OwnScreen title="聊天设置">
      <Settings convId={params.convId} />
    </OwnScreen>
  )
}

function Settings({ convId }: { convId: number }) {
  const t = useT()
  const navigation = useStack()
  const conversation = useChat(({ conversations }) =>
    conversations.find((each) => each.convId === convId),
  )
  const [layer, setLayer] = useState<'remark' | 'friends'>()
  const { run } = useBusy()
  const close = () => setLayer(undefined)
  const { peer, remark, muted, pinned } = conversation ?? {}
  const { load } = useFreshLoad(
    peer ? String(peer.userId) : null,
    async () => (await Im.sharedGroups(peer?.userId ?? 0)).groups ?? [],
    'shared groups',
  )
  const isDrawn = useRef(false)

  const recommend = (friends: UserBrief[]) =>
    run(async () => {
      close()
      for (const friend of friends) {
        const sent = await useChat.getState().sendContact(convId, friend)
        if (typeof sent !== 'string') return say('无法发送', sent.refused)
      }
      navigation.goBack() // the cards show in the chat
    })

  // Rows that came in later would push others under the finger.
  if (peer && load.status === 'loading' && !isDrawn.current) return <Spinner />
  isDrawn.current = true
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <PeerCard peer={peer} remark={remark} />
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
        <SwitchRow
          title={t('消息免打扰')}
          value={muted}
          onChange={(value) => void useChat.getState().mute(convId, value)}
        />
        <SwitchRow
          title={t('置顶聊天')}
          value={pinned}
          onChange={(value) => void useChat.getState().pin(convId, value)}
        />
        <BurnSwitch convId={convId} />
      </Rows>
      <LastSteps convId={convId} peerId={peer?.userId} />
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

const styles = StyleSheet.create({
  page: { padding: 16, paddingBottom: 40 },
})
