import type { ComponentProps } from 'react'
import { RedpacketCard } from '../../redpacket/packets/RedpacketCard'
import { useChat } from '../store/useChat'

type Props = ComponentProps<typeof RedpacketCard> & { convId: number; mine: boolean }

/** A red packet in a chat. In a direct chat, the sender sees who can open it. */
export function ChatPacket({ convId, mine, ...card }: Props) {
  const receiver = useChat(({ conversations }) => {
    const chat = mine ? conversations.find((one) => one.convId === convId) : undefined
    return chat?.type === 'single' ? chat.peer?.displayName || chat.title : null
  })
  return <RedpacketCard {...card} receiver={receiver} />
}
