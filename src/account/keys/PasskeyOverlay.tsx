/*
 * Shows a full-screen spinner with a prompt and a cancel link on a dialog-level `TopLayer`. It
 * holds no state: the caller decides through `visible` when it appears. The back action and the
 * link both end in the same `onCancel`, so the caller has to clear `visible` there itself.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { TopLayer } from '../../platform/TopLayer'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

type PasskeyOverlayProps = { visible: boolean; onCancel(): void }

/** Fills the screen while the page waits for a passkey. */
export function PasskeyOverlay({ visible, onCancel }: PasskeyOverlayProps) {
  const t = useT()
  return (
    <TopLayer visible={visible} level="dialog" onBack={onCancel}>
      <View style={styles.screen} testID="passkey-overlay">
        <ActivityIndicator size="large" color={theme.color.primary} />
        <Text style={styles.text}>{t('请按系统提示完成通行密钥验证…')}</Text>
        <LinkButton quiet label={t('取消')} onPress={onCancel} />
      </View>
    </TopLayer>
  )
}

const styles = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 32,
    gap: 20,
    backgroundColor: '#f4f5f7',
  },
  text: { fontSize: 15, color: theme.color.text, textAlign: 'center' },
})
