/*
 * Shows a packet in a dialog, where the user can claim it or see what they got. The outer
 * component controls visibility and identity; the inner one opens the packet through `usePacket`
 * and switches from the grab panel to the share panel as soon as a share exists. The payload from
 * the card fills in for the blessing and the ID until the opened packet is there. Links to other
 * screens close the dialog before they navigate.
 */
import { useNavigation } from '@react-navigation/native'
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { fmtT, useT } from '../../i18n/i18n'
import { DialogCard } from '../../ui/DialogCard'
import { IconButton } from '../../ui/IconButton'
import { Heading, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { ff } from '../../ui/theme'
import type { RedpacketCardPayload } from './cardPayload'
import { GrabPanel, SharePanel } from './GrabPanel'
import { RP } from './looks'
import { usePacket } from './usePacket'

type Props = {
  visible: boolean
  /** The packet to open. Keep it until `onClose` is called. */
  payload: RedpacketCardPayload | null
  /** Name of the other user in a direct chat. */
  peer?: string | null
  onClose: () => void
}

/** Opens a red packet: shows its content and requirements, and the button to claim. */
export function RedpacketOpenSheet({ visible, payload, peer, onClose }: Props) {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  // Comes after the hooks, because React needs the same hooks on each render. Returning null also
  // unmounts the inner part, so its state starts anew at the next opening.
  if (!visible || !payload) return null
  // The key joins user and packet code, such as '7 abc'. If either changes, the inner part is
  // remounted, and one user's result isn't carried over to another user or packet.
  return (
    <DialogCard onClose={onClose} style={styles.panel}>
      <View style={{ flexShrink: 1 }} testID="redpacket-sheet">
        <PacketInside
          key={`${userId} ${payload.code}`}
          payload={payload}
          peer={peer}
          onClose={onClose}
        />
        <IconButton
          icon="close"
          label={t('关闭')}
          size={20}
          color="#fff"
          onPress={onClose}
          style={styles.close}
        />
      </View>
    </DialogCard>
  )
}

type InsideProps = Pick<Props, 'peer' | 'onClose'> & { payload: RedpacketCardPayload }

function PacketInside({ payload, peer, onClose }: InsideProps) {
  const t = useT()
  const { navigate } = useNavigation()
  const packet = usePacket(payload.code)
  const { opened, sender, share, activity } = packet

  // Replaces only the inner part; the close button is a sibling and remains usable during the
  // load.
  if (activity === 'loading') return <ActivityIndicator color="#fff" style={{ padding: 60 }} />

  const blessing = opened?.packet.blessing || payload.blessing
  const openDetail = () => {
    onClose()
    navigate('RedpacketDetail', { packetId: opened?.packet.id ?? payload.packetId })
  }
  // Opens the balances at the packet's chain and symbol. If the packet isn't opened, no parameters
  // are passed.
  const openWallet = () => {
    onClose()
    const coin = opened && { chain: opened.packet.chain, symbol: opened.packet.token.symbol }
    navigate('MyRedpackets', coin ?? undefined)
  }

  // A packet with a single share has no other results to compare, so the share panel gets no
  // detail action. The grab panel receives everything that `usePacket` returns, so new fields of
  // that hook become its props too. The sender's own link to the details doesn't depend on a
  // share.
  return (
    <ScrollView contentContainerStyle={styles.inside}>
      <Heading style={styles.title}>
        {sender ? fmtT(t('{n}的红包'), { n: sender }) : t('红包')}
      </Heading>
      {!!blessing && <Text style={styles.blessing}>{blessing}</Text>}
      {share ? (
        <SharePanel
          share={share}
          onDetail={opened?.packet.shareCount === 1 ? undefined : openDetail}
          onWithdraw={openWallet}
        />
      ) : (
        <GrabPanel {...packet} peer={peer} />
      )}
      {opened?.packet.isMine && (
        <Touch hitSlop={8} onPress={openDetail}>
          <Text style={styles.link}>{t('查看领取详情')}</Text>
        </Touch>
      )}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  panel: { maxWidth: 340, padding: 0, borderRadius: 22, backgroundColor: RP.red },
  close: { position: 'absolute', top: 14, end: 14 },
  inside: {
    alignItems: 'center',
    gap: 14,
    paddingHorizontal: 24,
    paddingTop: 44,
    paddingBottom: 28,
  },
  title: { fontFamily: ff.bodySemi, fontSize: 16, color: '#fff', textAlign: 'center' },
  blessing: {
    fontFamily: ff.bold,
    fontSize: 20,
    lineHeight: 27,
    color: RP.gold,
    textAlign: 'center',
  },
  link: { fontSize: 14, color: '#fff', textDecorationLine: 'underline' },
})
