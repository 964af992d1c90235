/*
 * Shows a dialog that claims a share of a red packet as soon as it appears. `RedpacketOpen`
 * renders nothing without a packet id; with one it mounts `Gift`, which calls `openGift` and keeps
 * the answer. Until that arrives a spinner is shown, then the amount or the reason for getting
 * none, followed by the list of claims. Closing the dialog does not cancel a claim that is on its
 * way.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { usePayee } from '../../redpacket/usePayee'
import { DialogCard } from '../../ui/DialogCard'
import { IconButton } from '../../ui/IconButton'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { ff, inRow, square } from '../../ui/theme'
import { LiveAvatar } from '../ui/LiveAvatar'
import { seatName } from '../ui/names'
import { type OpenedGift, openGift } from './openGift'

type Props = {
  /** Null while the sheet is closed. */
  packetId: number | null
  /**
   * With null, no earlier share is found among the claims, so only a new one is shown.
   */
  myId: number | null
  onClose: () => void
}

/** Opens a red packet of the live service, which claims a share. */
export function RedpacketOpen({ packetId, myId, onClose }: Props) {
  const t = useT()
  // The hook above has to stay before this return, because React needs the same hooks in each
  // render.
  if (packetId === null) return null
  return (
    <DialogCard onClose={onClose} style={styles.card}>
      <View style={styles.inside} testID="live-packet">
        <Gift key={packetId} packetId={packetId} myId={myId} />
        <IconButton
          icon="close"
          label={t('关闭')}
          size={18}
          color="#fff"
          onPress={onClose}
          style={styles.close}
        />
      </View>
    </DialogCard>
  )
}

/**
 * The parent uses the packet id as the key, so another packet gets a new `Gift` with an empty
 * state and its own claim.
 */
function Gift({ packetId, myId }: { packetId: number; myId: number | null }) {
  const t = useT()
  const [gift, setGift] = useState<OpenedGift | null>(null)
  // Reads the current `myId` without making it a dependency. Otherwise an id that arrives late
  // would run the effect again and send a second claim.
  const open = useEffectEvent(() => openGift(packetId, myId))
  useEffect(() => {
    let isMounted = true
    // An answer that arrives after unmounting is dropped. `openGift` handles the failure of both
    // of its requests, so a failed claim also ends up here, as a `reason`.
    void open().then((opened) => isMounted && setGift(opened))
    return () => {
      isMounted = false
    }
  }, [])

  // If the details can't be loaded, `redpacket` is missing: the default greeting appears and the
  // count is left out, but a share from this claim is still shown.
  const { redpacket, claims = [], mine, address } = gift ?? {}
  // The address is undefined until the answer arrives, and also if the claim returned none; the
  // wallet line is then left out.
  const payee = usePayee(address)
  const symbol = redpacket ? `$${redpacket.symbol}` : ''
  return (
    <>
      <View style={styles.coin}>
        <Text style={styles.coinText}>$</Text>
      </View>
      <Text numberOfLines={2} style={styles.blessing}>
        {redpacket?.blessing || t('恭喜发财')}
      </Text>
      {!gift ? (
        <ActivityIndicator color="#fff" style={{ height: 64 }} />
      ) : mine !== undefined ? (
        <View style={styles.mine}>
          <Text style={styles.amount}>{mine}</Text>
          <Text style={styles.note}>{symbol}</Text>
          {!!address && (
            <Touch hitSlop={8} onPress={payee.open} style={{ marginTop: 4 }}>
              <OneLine style={[styles.note, styles.link]}>
                {`${t('收款钱包')} · ${payee.name}`}
              </OneLine>
            </Touch>
          )}
        </View>
      ) : (
        <Text style={[styles.note, styles.mine]}>{t(gift.reason)}</Text>
      )}
      {redpacket && (
        <Text style={styles.note}>{`${t('已领')} ${claims.length}/${redpacket.totalCount}`}</Text>
      )}
      <ScrollView style={styles.claims}>
        {claims.map(({ userId, name, avatar, amount }) => (
          <View key={userId} style={styles.claim}>
            <LiveAvatar userId={userId} uri={avatar} size={32} />
            <OneLine style={styles.name}>{seatName({ name, userId }, myId, t)}</OneLine>
            <Text style={styles.claimed}>{`${amount} ${symbol}`}</Text>
          </View>
        ))}
      </ScrollView>
    </>
  )
}

const styles = StyleSheet.create({
  card: { maxWidth: 320, padding: 0, borderRadius: 22, backgroundColor: '#C8431F' },
  inside: { alignItems: 'center', padding: 22 },
  close: { position: 'absolute', top: 14, end: 14 },
  coin: { ...square(52), borderRadius: 14, backgroundColor: '#FFD76A' },
  coinText: { fontFamily: ff.display, fontSize: 26, color: '#B23A12' },
  blessing: {
    marginTop: 12,
    textAlign: 'center',
    fontFamily: ff.bodySemi,
    fontSize: 17,
    color: '#fff',
  },
  mine: { minHeight: 64, marginVertical: 8, alignItems: 'center', textAlign: 'center' },
  amount: { fontFamily: ff.display, fontSize: 38, lineHeight: 46, color: '#FFE08A' },
  note: { fontSize: 13, color: 'rgba(255,255,255,0.88)' },
  link: { textDecorationLine: 'underline' },
  claims: { alignSelf: 'stretch', maxHeight: 220, marginTop: 12 },
  claim: { ...inRow, gap: 10, minHeight: 44 },
  name: { flex: 1, fontSize: 14, color: '#fff' },
  claimed: { fontFamily: ff.bodySemi, fontSize: 13, color: '#FFE08A' },
})
