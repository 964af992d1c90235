import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { Rp } from '../../api/redpacket'
import { cardPayload, type RedpacketCardPayload } from './cardPayload'
import { RedpacketCard } from './RedpacketCard'
import { RedpacketOpenSheet } from './RedpacketOpenSheet'

/** The red packet of a post, which knows it by its id alone. */
export function PostRedpacket({ id }: { id: number }) {
  const [opened, setOpened] = useState<RedpacketCardPayload | null>(null)
  return (
    <>
      <RedpacketCardById id={id} onOpen={setOpened} />
      <RedpacketOpenSheet visible={!!opened} payload={opened} onClose={() => setOpened(null)} />
    </>
  )
}

type Props = { id: number; onOpen?: (payload: RedpacketCardPayload) => void }

export function RedpacketCardById({ id, onOpen }: Props) {
  const [payload, setPayload] = useState<RedpacketCardPayload | null>(null)

  useEffect(() => {
    let isShown = true
    Rp.detail(id).then(
      ({ packet }) => isShown && setPayload(cardPayload(packet)),
      () => {}, // the post does without
    )
    return () => {
      isShown = false
      setPayload(null)
    }
  }, [id])

  if (!payload) return null
  return (
    <View style={{ marginTop: 10, alignItems: 'flex-start' }}>
      <RedpacketCard payload={payload} onOpen={onOpen} />
    </View>
  )
}
