/*
 * Draws a modal from the execution state of the swap: progress while it runs, the reason and the
 * next steps once it has failed, nothing while it is idle. It keeps no state of its own; its
 * buttons call functions of the swap object, and the state they change decides what is drawn next.
 * Leaving means two things: during a run it only hides the modal, after a failure it dismisses the
 * result.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { openAppSettings } from '../../platform/links'
import { Modal } from '../../platform/Modal'
import { Icon } from '../../ui/Icon'
import { Heading, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, disc } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import type { Swap } from './useSwap'

/** Covers the app during a swap until the user leaves, and shows the reason if it fails. */
export function ResultOverlay({ swap }: { swap: Swap }) {
  const { execution, hideProgress, dismiss } = swap
  // Hiding counts only during the run. With the status 'failed' this is false, so a swap that was
  // left in the background brings the modal back when it fails.
  const isHidden = execution.status === 'running' && execution.isHidden
  return (
    <Modal
      visible={execution.status !== 'idle' && !isHidden}
      animationType="fade"
      onRequestClose={execution.status === 'running' ? hideProgress : dismiss}
    >
      <View style={styles.page}>
        {execution.status === 'running' && <Running step={execution.step} onLeave={hideProgress} />}
        {execution.status === 'failed' && <Failed swap={swap} {...execution} />}
      </View>
    </Modal>
  )
}

/**
 * The step can be an empty text, so || and not ?? chooses the general message. The live region
 * lets a screen reader announce a new step.
 */
function Running({ step, onLeave }: { step: string; onLeave: () => void }) {
  const t = useT()
  return (
    <>
      <ActivityIndicator size="large" color={tc.link} />
      <Heading style={styles.title}>{t('处理中')}</Heading>
      <Text accessibilityLiveRegion="polite" style={styles.text}>
        {step || t('正在提交交易,请稍候…')}
      </Text>
      <Touch onPress={onLeave} style={styles.close}>
        <Text style={{ fontSize: 16, fontWeight: '600', color: tc.sub }}>{t('在后台继续')}</Text>
      </Touch>
    </>
  )
}

/**
 * Apart from swap, these fields come from the failed execution state, which the overlay spreads
 * into the props.
 */
type FailedProps = { swap: Swap; message: string; needsSettings: boolean }

function Failed({ swap, message, needsSettings }: FailedProps) {
  const t = useT()
  return (
    <>
      <View style={[styles.disc, { backgroundColor: tc.sellTint }]}>
        <Icon name="close" size={32} color={tc.sell} />
      </View>
      <Heading style={styles.title}>{t('兑换失败')}</Heading>
      <Text style={styles.text} testID="swap-failure">
        {message || t('交易未能完成')}
      </Text>
      <View style={styles.buttons}>
        {needsSettings && (
          <GradientButton
            label={t('去系统设置')}
            // Some devices can't open the settings from an app.
            onPress={() => void openAppSettings().catch(() => {})}
          />
        )}
        <GradientButton label={t('重试')} onPress={swap.review} />
        <Touch onPress={swap.dismiss} style={styles.close}>
          <Text style={{ fontSize: 16, fontWeight: '600', color: tc.sub }}>{t('关闭')}</Text>
        </Touch>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  page: { ...centred, flex: 1, padding: 32, gap: 12, backgroundColor: tc.pageBg },
  disc: disc(72),
  title: { fontSize: 22, fontWeight: '800', marginTop: 8, color: tc.text },
  text: { fontSize: 15, lineHeight: 22, textAlign: 'center', color: tc.sub },
  buttons: { alignSelf: 'stretch', gap: 12, marginTop: 20 },
  close: { ...centred, height: 44 },
})
