import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { openAppSettings } from '../../platform/links'
import { Modal } from '../../platform/Modal'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { useTradeColors } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import type { Swap } from './useSwap'

/** Covers the app while a swap is carried out, and says why when it was not. */
export function ResultOverlay({ swap }: { swap: Swap }) {
  const tc = useTradeColors()
  const { execution, dismiss } = swap
  return (
    <Modal
      visible={execution.status !== 'idle'}
      animationType="fade"
      onRequestClose={() => execution.status === 'failed' && dismiss()}
    >
      <View style={[styles.page, { backgroundColor: tc.pageBg }]}>
        {execution.status === 'running' && <Running step={execution.step} />}
        {execution.status === 'failed' && <Failed swap={swap} {...execution} />}
      </View>
    </Modal>
  )
}

function Running({ step }: { step: string }) {
  const t = useT()
  const tc = useTradeColors()
  return (
    <>
      <ActivityIndicator size="large" color={tc.link} />
      <Text role="heading" style={[styles.title, { color: tc.text }]}>
        {t('处理中')}
      </Text>
      <Text accessibilityLiveRegion="polite" style={[styles.text, { color: tc.sub }]}>
        {step || t('正在提交交易,请稍候…')}
      </Text>
    </>
  )
}

type FailedProps = { swap: Swap; message: string; needsSettings: boolean }

function Failed({ swap, message, needsSettings }: FailedProps) {
  const t = useT()
  const tc = useTradeColors()
  return (
    <>
      <View style={[styles.disc, { backgroundColor: tc.sellTint }]}>
        <Icon name="close" size={32} color={tc.sell} />
      </View>
      <Text role="heading" style={[styles.title, { color: tc.text }]}>
        {t('兑换失败')}
      </Text>
      <Text style={[styles.text, { color: tc.sub }]} testID="swap-failure">
        {message || t('交易未能完成')}
      </Text>
      <View style={styles.buttons}>
        {needsSettings && (
          <GradientButton
            label={t('去系统设置')}
            // Then the user finds the settings alone.
            onPress={() => void openAppSettings().catch(() => {})}
          />
        )}
        <GradientButton label={t('重试')} onPress={swap.review} />
        <Pressable role="button" onPress={swap.dismiss} style={styles.close}>
          <Text style={{ fontSize: 16, fontWeight: '600', color: tc.sub }}>{t('关闭')}</Text>
        </Pressable>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 32, gap: 12 },
  disc: {
    width: 72,
    height: 72,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { fontSize: 22, fontWeight: '800', marginTop: 8 },
  text: { fontSize: 15, lineHeight: 22, textAlign: 'center' },
  buttons: { alignSelf: 'stretch', gap: 12, marginTop: 20 },
  close: { height: 44, alignItems: 'center', justifyContent: 'center' },
})
