/*
 * Shows the button only while the red packet settings allow sending in live rooms.
 */
import { useEffect } from 'react'
import { useT } from '../../i18n/i18n'
import { canSendPackets, useRp } from '../../redpacket/packets/useRp'
import { Icon } from '../../ui/Icon'
import { BarButton } from '../room/BarButton'

/** Sends a red packet to the room, if the service supports that. */
export function PacketButton({ onPress }: { onPress: () => void }) {
  const t = useT()
  const isOffered = useRp(({ config }) => canSendPackets(config, 'live'))
  // The button can appear after the first render, once the settings have loaded. `void` keeps the
  // promise from being returned as the effect's cleanup.
  useEffect(() => void useRp.getState().loadConfig(), [])
  if (!isOffered) return null
  return (
    <BarButton label={t('发红包')} onPress={onPress}>
      <Icon name="packet" size={20} color="#fff" />
    </BarButton>
  )
}
