import { useState } from 'react'
import { FlatList, StyleSheet } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { Note } from '../../ui/Note'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import type { RoomFacts } from '../compose/roomFacts'
import { PickRow } from '../people/PickRow'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import { type ForwardTarget, forwardTargets } from './forwardTargets'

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
  const styles = useThemedStyles(makeStyles)
  const conversations = useChat((state) => state.conversations)
  const { recent, people } = forwardTargets(conversations, room.followed, room.convId)
  const rows: (string | ForwardTarget)[] = [
    ...(recent.length ? ['最近会话', ...recent] : []),
    ...(people.length ? ['通讯录', ...people] : []),
  ]
  const keys = new Set(chosen.map(({ key }) => key))

  return (
    <FlatList
      data={rows}
      extraData={chosen}
      keyExtractor={(row) => (typeof row === 'string' ? row : row.key)}
      showsVerticalScrollIndicator={false}
      ListEmptyComponent={<Note text={t('没有可转发的对象')} />}
      renderItem={({ item }) =>
        typeof item === 'string' ? (
          <Text style={styles.heading}>{t(item)}</Text>
        ) : (
          <PickRow
            {...lookOf(item, t)}
            isChosen={keys.has(item.key)}
            onPress={() => onToggle(item)}
          />
        )
      }
    />
  )
}

function lookOf(target: ForwardTarget, t: (text: string) => string) {
  if ('person' in target) {
    const { displayName, handle } = target.person
    return { name: displayName || `@${handle}`, person: target.person }
  }
  const { title, avatarUrl, type, peer = {} } = target.conversation
  return {
    name: title || t('聊天'),
    url: avatarUrl,
    person: type === 'group' ? undefined : peer,
  }
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    heading: {
      color: color.muted,
      fontSize: 13,
      fontWeight: '600',
      marginTop: 10,
      marginBottom: 4,
    },
  })
