import { useState } from 'react'
import { FlatList, StyleSheet } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { Note } from '../../ui/Note'
import { SearchField } from '../../ui/SearchField'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'
import type { RoomFacts } from '../compose/roomFacts'
import { followedPeople } from '../groups/followedPeople'
import { PickRow } from '../people/PickRow'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import { type ForwardTarget, forwardTargets, targetName } from './forwardTargets'

type Props = {
  /** Null while the sheet is closed. */
  messages: ChatMessage[] | null
  room: RoomFacts
  onClose: () => void
  onSend: (messages: ChatMessage[], targets: ForwardTarget[]) => void
}

/** Chooses whom to forward messages to. */
export function ForwardSheet({ messages, room, onClose, onSend }: Props) {
  const t = useT()
  const [chosen, setChosen] = useState<ForwardTarget[]>([])
  const count = messages?.length ?? 0

  const close = () => {
    setChosen([])
    onClose()
  }

  const send = () => {
    if (messages) onSend(messages, chosen)
    close()
  }

  const toggle = (target: ForwardTarget) =>
    setChosen((now) => {
      const others = now.filter(({ key }) => key !== target.key)
      return others.length < now.length ? others : [...now, target]
    })

  return (
    <Sheet
      visible={messages !== null}
      onClose={close}
      title={count > 1 ? fmtT(t('转发到 · {n} 条'), { n: count }) : t('转发到')}
      cta={chosen.length ? `${t('发送')} · ${chosen.length}` : t('发送')}
      ctaDisabled={chosen.length === 0}
      onCta={send}
    >
      <Targets room={room} chosen={chosen} onToggle={toggle} />
    </Sheet>
  )
}

type TargetsProps = {
  room: RoomFacts
  chosen: ForwardTarget[]
  onToggle: (target: ForwardTarget) => void
}

function Targets({ room, chosen, onToggle }: TargetsProps) {
  const t = useT()
  const conversations = useChat((state) => state.conversations)
  const followed = useLoad('', followedPeople, 'followed')
  const [words, setWords] = useState('')
  const targets = forwardTargets(conversations, answerOf(followed.load) ?? [], room.convId)
  const matches = (target: ForwardTarget) =>
    targetName(target, t).toLowerCase().includes(words.trim().toLowerCase())
  const recent = targets.recent.filter(matches)
  const people = targets.people.filter(matches)
  const rows: (string | ForwardTarget)[] = [
    ...(recent.length ? ['最近会话', ...recent] : []),
    ...(people.length ? ['通讯录', ...people] : []),
  ]
  const keys = new Set(chosen.map(({ key }) => key))

  return (
    <>
      <SearchField value={words} onChangeText={setWords} placeholder={t('搜索聊天')} />
      <FlatList
        data={rows}
        extraData={chosen}
        keyExtractor={(row) => (typeof row === 'string' ? row : row.key)}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        showsVerticalScrollIndicator={false}
        ListEmptyComponent={<Note text={t('没有可转发的对象')} />}
        renderItem={({ item }) =>
          typeof item === 'string' ? (
            <Text style={styles.heading}>{t(item)}</Text>
          ) : (
            <PickRow
              name={targetName(item, t)}
              {...faceOf(item)}
              isChosen={keys.has(item.key)}
              onPress={() => onToggle(item)}
            />
          )
        }
      />
    </>
  )
}

function faceOf(target: ForwardTarget) {
  if ('person' in target) return { person: target.person }
  const { avatarUrl, type, peer = {} } = target.conversation
  return { url: avatarUrl, person: type === 'group' ? undefined : peer }
}

const styles = StyleSheet.create({
  heading: { color: color.muted, fontSize: 13, fontWeight: '600', marginTop: 10, marginBottom: 4 },
})
