/*
 * Turns the state of the payment into a text and the buttons that fit it. `funding.status` alone
 * selects the content; the component holds no state and starts nothing itself, it only calls back.
 * Signing and verifying show a spinner, and the other visible states offer a way on. The scene
 * changes the wording, because a packet for a post still has to be published.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { RedpacketScene } from '../../api/redpacket'
import { useT } from '../../i18n/i18n'
import { ErrorText } from '../../ui/ErrorText'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { color, ff } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import type { Funding } from './useFunding'

/**
 * `onBack` belongs to a failed payment and `onAskAgain` to a slow one; `onClose` is offered after
 * success and while a payment is slow.
 */
type Props = {
  funding: Funding
  scene: RedpacketScene
  onBack: () => void
  onAskAgain: () => void
  onClose: () => void
}

/**
 * Needs a text for each scene, since it's looked up by `scene` directly. The texts are translated
 * when they are shown.
 */
const READY = {
  dm: '红包已到账,对方现在可以领取了',
  group: '红包已到账,大家现在可以领取了',
  live: '红包已到账,大家现在可以领取了',
  feed: '红包已到账,发布动态后大家就能领取',
}

/** Shows the payment from the signature until others can claim the packet. */
export function FundingProgress({ funding, scene, onBack, onAskAgain, onClose }: Props) {
  const t = useT()
  const isForPost = scene === 'feed' // the user hasn't published it yet
  const text = (source: string) => <Text style={styles.text}>{t(source)}</Text>
  // Has no button on purpose of the text below it: the user is asked to keep the page open while
  // the payment is signed or confirmed.
  const progress = (source: string) => (
    <>
      <ActivityIndicator color={color.primary} style={{ marginVertical: 12 }} />
      {text(source)}
      <Text style={styles.note}>{t('请不要关闭本页面')}</Text>
    </>
  )
  const error = (sentence: string) => <ErrorText text={sentence} style={styles.text} />

  // The switch also narrows the type of `funding`, so `error` and `isAsking` are read only in the
  // states that have them.
  function content() {
    switch (funding.status) {
      case 'idle':
        return null
      case 'signing':
        return progress('请在弹出的窗口中确认签名…')
      case 'verifying':
        return progress('转账已广播,等待链上确认…')
      case 'done':
        return (
          <>
            <Text style={styles.title}>{t('红包已发出')}</Text>
            {text(READY[scene])}
            <GradientButton label={t('完成')} onPress={onClose} style={styles.button} />
          </>
        )
      // Not a failure, because the transfer is already broadcast. The button therefore checks the
      // payment again instead of leading back. Closing has a different effect by scene: a group
      // packet is sent by itself once the money arrives, but one for a post must be confirmed
      // before it can be attached.
      case 'slow':
        return (
          <>
            {text(
              isForPost
                ? '转账已广播,链上确认比平时慢。确认到账后才能附加到动态,请稍后再查一次。'
                : '转账已广播,链上确认比平时慢。到账后红包会自动发出,你可以先关闭。',
            )}
            {error(funding.error)}
            <GradientButton
              label={t('再查一次')}
              loading={funding.isAsking}
              onPress={onAskAgain}
              style={styles.button}
            />
            <LinkButton label={t('关闭')} onPress={onClose} />
          </>
        )
      case 'failed':
        return (
          <>
            {error(funding.error)}
            <GradientButton label={t('返回')} onPress={onBack} style={styles.button} />
          </>
        )
    }
  }

  // The live region lets a screen reader announce each new state without moving the focus.
  return (
    <View style={styles.column} accessibilityLiveRegion="polite">
      {content()}
    </View>
  )
}

const styles = StyleSheet.create({
  column: { alignItems: 'center', gap: 10, paddingVertical: 12 },
  title: { fontFamily: ff.bold, fontSize: 20, color: color.text },
  text: { fontSize: 15, lineHeight: 22, color: color.text, textAlign: 'center' },
  note: { fontSize: 13, color: color.muted, textAlign: 'center' },
  button: { alignSelf: 'stretch', marginTop: 12 },
})
