/*
 * Lets the user tick chats and send to them in one go. The chosen ids are kept here until the
 * sheet closes, while the sending itself is left to `onSend`.
 */
import { useState } from 'react'
import type { Conversation } from '../../chat/store/records'
import { useT } from '../../i18n/i18n'
import { EmptyState } from '../../ui/EmptyState'
import { Sheet } from '../../ui/Sheet'
import { Tick } from '../../ui/Tick'
import { useBusy } from '../../ui/useBusy'
import { GroupRow } from './GroupRow'

type Props = {
  visible: boolean
  /** Translated. */
  title: string
  chats: readonly Conversation[]
  /** A source text, shown for an empty list. */
  emptyText: string
  onClose: () => void
  /** In the order in which they were chosen. */
  onSend: (convIds: number[]) => Promise<void>
}

/** Selects the chats that get a card. */
export function ForwardGroupsSheet({ visible, title, chats, emptyText, onClose, onSend }: Props) {
  const t = useT()
  const { busy, run } = useBusy()
  const [chosen, setChosen] = useState<number[]>([])

  // Keeps the order of the taps: from 5 and 7, a tap on 5 leaves 7, and another tap on 5 gives 7,
  // 5.
  const toggle = (convId: number) =>
    setChosen((current) =>
      current.includes(convId) ? current.filter((each) => each !== convId) : [...current, convId],
    )

  const close = () => {
    // The component stays mounted while hidden, so without this the old choice would be ticked at
    // the next opening.
    setChosen([])
    onClose()
  }

  async function send() {
    // `forwardCard` reports failed chats itself and still resolves, so the sheet closes then too.
    // If `onSend` rejects, the sheet and the choice stay.
    await onSend(chosen)
    close()
  }

  return (
    <Sheet
      visible={visible}
      onClose={close}
      title={title}
      scroll
      cta={chosen.length ? `${t('发送')} · ${chosen.length}` : t('发送')}
      ctaDisabled={!chosen.length}
      ctaLoading={busy}
      onCta={() => void run(send)}
    >
      {chats.length === 0 && <EmptyState text={t(emptyText)} />}
      {chats.map((group) => {
        const isChosen = chosen.includes(group.convId)
        return (
          <GroupRow
            key={group.convId}
            group={group}
            role="checkbox"
            isChosen={isChosen}
            onPress={() => toggle(group.convId)}
            before={<Tick round on={isChosen} />}
          />
        )
      })}
    </Sheet>
  )
}
