/*
 * Shows the summary of a request as a modal card and reports the user's decision. The component
 * keeps no state: it translates the headline, turns the summary into rows through
 * `walletConnectRows` and passes the answer to `onAnswer`. Approval comes only from the confirm
 * button, while the refuse button and the back action both answer false. Nothing here closes the
 * dialog, so the caller has to unmount it after the answer.
 */
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { TopLayer } from '../../platform/TopLayer'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { type WalletConnectSummary, walletConnectRows } from './walletConnectRows'

const WARNING = '#e5384d'

type WalletConnectConfirmProps = {
  summary: WalletConnectSummary
  onAnswer(approved: boolean): void
}

/** Asks the user before the threshold page signs what a paired DApp wants. */
export function WalletConnectConfirm({ summary, onAnswer }: WalletConnectConfirmProps) {
  const t = useT()
  // A summary without a headline gives an empty string, which hides the headline below and matches
  // neither warning word.
  const headline = summary.headline ?? ''
  // The check runs on the Chinese source text before translation, so it doesn't depend on the
  // display language. A headline that contains 授权, for example, turns red. Rewording the headlines
  // at their source can switch this off.
  const isGrave = headline.includes('无限') || headline.includes('授权') // not shown

  return (
    <TopLayer visible level="dialog" onBack={() => onAnswer(false)}>
      <View style={styles.screen}>
        <View role="dialog" style={styles.card} testID="wc-confirm">
          <Text style={styles.title}>{t('确认 WalletConnect 请求')}</Text>
          {!!headline && (
            <Text style={[styles.headline, isGrave && styles.warning]}>{t(headline)}</Text>
          )}
          <ScrollView style={styles.rows}>
            {walletConnectRows(summary, t).map(({ label, value, warning }, index) => (
              <View key={index} style={styles.row}>
                <Text style={styles.label}>{label}</Text>
                <Text selectable style={[styles.value, warning && styles.warning]}>
                  {value}
                </Text>
              </View>
            ))}
          </ScrollView>
          <Text style={styles.note}>
            {t('请确认来源 dApp 与上述内容可信。确认后将用你的钱包签名/广播,资产可能被转移。')}
          </Text>
          <View style={styles.buttons}>
            <Pressable
              role="button"
              testID="wc-refuse"
              style={[styles.button, styles.refuse]}
              onPress={() => onAnswer(false)}
            >
              <Text style={styles.refuseLabel}>{t('拒绝')}</Text>
            </Pressable>
            <Pressable
              role="button"
              testID="wc-approve"
              style={[styles.button, styles.approve]}
              onPress={() => onAnswer(true)}
            >
              <Text style={styles.approveLabel}>{t('确认')}</Text>
            </Pressable>
          </View>
        </View>
      </View>
    </TopLayer>
  )
}

/**
 * The styles below are built once, when the module loads, so they take the theme values of that
 * moment.
 */
const { color, ff, radius } = theme

/**
 * The card is at most as high as the padded screen and only `rows` may shrink, so a long request
 * scrolls inside the card while the title, note and buttons keep their height. With few rows,
 * `flexGrow: 0` keeps the card as small as its content.
 */
const styles = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 20,
    backgroundColor: 'rgba(13,21,38,0.55)',
  },
  card: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '100%',
    padding: 20,
    gap: 12,
    borderRadius: radius.xl,
    backgroundColor: color.surface,
  },
  title: { fontFamily: ff.bold, fontSize: 17, color: color.text },
  headline: { fontFamily: ff.display, fontSize: 22, lineHeight: 29, color: color.text },
  rows: { flexGrow: 0, flexShrink: 1 },
  row: { paddingVertical: 8, gap: 2 },
  label: { fontSize: 12, color: color.muted },
  value: { fontSize: 14, lineHeight: 20, color: color.text },
  warning: { color: WARNING, fontFamily: ff.bodySemi, fontWeight: '700' },
  note: { fontSize: 12, lineHeight: 18, color: color.muted },
  buttons: { flexDirection: 'row', gap: 12 },
  button: { flex: 1, alignItems: 'center', paddingVertical: 14, borderRadius: radius.lg },
  refuse: { backgroundColor: color.surface2 },
  approve: { backgroundColor: color.primary },
  refuseLabel: { fontFamily: ff.bodySemi, fontSize: 15, color: color.text },
  approveLabel: { fontFamily: ff.bodySemi, fontSize: 15, color: '#FFFFFF' },
})
