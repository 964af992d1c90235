/*
 * Lets the user pick where messages go: targets are built from the store's conversations and the
 * loaded followed people, and their keys drive the PickList. The picks live only in this
 * component, while the parent decides through `messages` whether the sheet is visible. Sending
 * hands messages and picks to `onSend` and closes at once, without waiting for delivery.
 */
import { useState } from 'react'
import { fmtT, useT } from '../../i18n/i18n'
import { EmptyState } from '../../ui/EmptyState'
import { Sheet } from '../../ui/Sheet'
import { answerOf, useLoad } from '../../ui/useLoad'
import { PickList } from '../people/PickList'
import { followedPeople } from '../people/people'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import { type ForwardTarget, forwardTargets } from './forward'

type Props = {
  /** Null while the sheet is closed. */
  messages: ChatMessage[] | null
  /** The conversation of the messages. */
  convId: number
  onClose: () => void
  onSend: (messages: ChatMessage[], targets: ForwardTarget[]) => void
}

/** Selects the recipients of forwarded messages. */
export function ForwardSheet({ messages, convId, onClose, onSend }: Props) {
  const t = useT()
  const [chosen, setChosen] = useState<ForwardTarget[]>([])
  const conversations = useChat((state) => state.conversations)
  // The first argument is null while the sheet is closed and 'followed' while it is open. Until an
  // answer exists the list counts as empty, so conversations can be picked before the people
  // arrive.
  const followed = useLoad(messages && 'followed', followedPeople, 'followed')
  const { recent, people } = forwardTargets(conversations, answerOf(followed.load) ?? [], convId)
  const count = messages?.length ?? 0

  // Picks are emptied on every way out, so the next forward starts without old recipients.
  const close = () => {
    setChosen([])
    onClose()
  }
  const send = () => {
    // The array passed on stays intact, because closing sets a new empty array instead of changing
    // this one.
    if (messages) onSend(messages, chosen)
    close()
  }
  // A first message may move a person from one list to the other.
  const toggle = (key: string) =>
    setChosen((current) => {
      // A shorter list means that the key was chosen, so this press removes it. Otherwise the key
      // is looked up in both lists, and an unknown key adds nothing.
      const others = current.filter((each) => each.key !== key)
      if (others.length < current.length) return others
      return [...current, ...[...recent, ...people].filter((each) => each.key === key)]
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
      <PickList
        choices={['最近会话', ...recent, '通讯录', ...people]}
        chosen={chosen.map(({ key }) => key)}
        onToggle={toggle}
        placeholder={t('搜索聊天')}
        renderEmpty={() => <EmptyState text={t('没有可转发的对象')} />}
      />
    </Sheet>
  )
}
