/*
 * Presents the user's share of a packet: a headline, the amount, where the money is now, and up to
 * two buttons. The component keeps no state; the share decides the texts, and both actions belong
 * to the parent. A withdrawn share changes the note and loses its withdraw button.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, ff } from '../../ui/theme'
import { fmtRpUnits } from './amounts'
import { RP } from './looks'
import type { Share } from './usePacket'

type Props = {
  /**
   * The amount is in base units, so the share also carries the decimals and symbol needed to
   * format it.
   */
  share: Share
  /** Missing where nobody else has a share. */
  onDetail?: () => void
  /**
   * Out of reach once the share is withdrawn, because its button is no longer drawn.
   */
  onWithdraw: () => void
}

/** What the user got out of a packet. */
export function SharePanel({ share, onDetail, onWithdraw }: Props) {
  const t = useT()
  return (
    <>
      <Text style={styles.line}>{t(share.isBest ? '手气最佳' : '恭喜你抢到')}</Text>
      <OneLine
        adjustsFontSizeToFit
        minimumFontScale={0.5}
        style={styles.amount}
        testID="redpacket-share"
      >
        {fmtRpUnits(share.amount, share.decimals, share.symbol)}
        <Text style={styles.symbol}>{` ${share.symbol}`}</Text>
      </OneLine>
      <Text style={[styles.line, { opacity: 0.85 }]}>
        {t(share.isWithdrawn ? '已提取到钱包' : '已存入「我的红包」,可随时提取到钱包')}
      </Text>
      <View style={styles.buttons}>
        {onDetail && (
          <Touch onPress={onDetail} style={[styles.button, styles.outlined]}>
            <Text style={[styles.label, { color: '#fff' }]}>{t('看大家手气')}</Text>
          </Touch>
        )}
        {!share.isWithdrawn && (
          <Touch onPress={onWithdraw} style={styles.button}>
            <Text style={styles.label}>{t('去提取')}</Text>
          </Touch>
        )}
      </View>
    </>
  )
}

/**
 * Buttons have equal flex, so two split the row and a single one fills it. The radius of 22 is
 * half the minimum height of 44, which rounds the ends fully. `outlined` must follow `button` in
 * the style array for its transparent background to win.
 */
const styles = StyleSheet.create({
  line: { fontSize: 14, lineHeight: 20, color: '#fff', textAlign: 'center' },
  amount: { fontFamily: ff.display, fontSize: 38, color: RP.gold, maxWidth: '100%' },
  symbol: { fontFamily: ff.bold, fontSize: 18, color: RP.gold },
  buttons: { flexDirection: 'row', gap: 10, alignSelf: 'stretch', marginTop: 6 },
  button: {
    ...centred,
    flex: 1,
    minHeight: 44,
    paddingHorizontal: 8,
    borderRadius: 22,
    backgroundColor: RP.gold,
  },
  outlined: {
    backgroundColor: 'transparent',
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.6)',
  },
  label: { fontFamily: ff.bodySemi, fontSize: 14, color: '#7A1D20', textAlign: 'center' },
})
