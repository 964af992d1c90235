import type { ComponentProps } from 'react'
import { RedpacketCard } from '../../redpacket/packets/RedpacketCard'
import { useChat } from '../store/useChat'

type Props = ComponentProps<typeof RedpacketCard> & { convId: number; isMine: boolean }

/** A red packet in a chat. In a direct chat, the sender sees who can open it. */
export function ChatPacket({ convId, isMine, ...card }: Props) {
  const receiver = useChat(({ conversations }) => {
    const chat = isMine ? conversations.find((each) => each.convId === convId) : undefined
    return chat?.type === 'single' ? chat.peer?.displayName || chat.title : null
  })
  return <RedpacketCard {...card} receiver={receiver} />
}
