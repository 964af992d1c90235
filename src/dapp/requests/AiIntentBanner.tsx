/*
 * Condenses an intent into one line of steps joined by arrows, above a smaller line with the
 * network, the venue and a reminder. Absent parts are filtered out before joining.
 */
import { StyleSheet, View } from 'react-native'
import { shortAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { TR, tc } from '../../ui/tradePalette'
import type { AiIntent } from '../protocol'

/** Shows what our own AI page says about the request. */
export function AiIntentBanner({ intent }: { intent: AiIntent }) {
  const t = useT()
  const { verb, pay, receive, recipient, chain, venue } = intent
  const paid = pay && `${pay.amount ?? ''} ${pay.symbol ?? ''}`
  // The estimated amount wins over the symbol, so only one of them shows for what is received. A
  // verb `兑换`, a payment of 1 ETH and an estimate of 3000 without a recipient give `兑换 1 ETH →
  // 3000`.
  const steps = [
    [verb?.zh, paid].filter(Boolean).join(' '),
    receive && String(receive.est_amount ?? receive.symbol ?? ''),
    recipient?.address && shortAddress(recipient.address, 10),
  ]
  // The reminder is always present, because the banner repeats the intent's claims and not the
  // transaction's own data.
  const details = [chain, venue, t('请仍核对下方交易详情')]

  return (
    <View style={[styles.banner, { backgroundColor: tc.chipBg }]}>
      <Text style={styles.head}>Zelvian AI</Text>
      <Text style={styles.text}>{steps.filter(Boolean).join(' → ')}</Text>
      <Text style={{ fontSize: 12, lineHeight: 17, color: tc.sub }}>
        {details.filter(Boolean).join(' · ')}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  banner: { gap: 4, marginBottom: 12, padding: 12, borderRadius: TR.radius.card },
  head: { fontSize: 12, fontWeight: '700', color: tc.chipText },
  text: { fontSize: 15, lineHeight: 21, fontWeight: '600', color: tc.text },
})
