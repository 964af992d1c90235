/*
 * Shows an opaque cover in the top layer while a secret is open and `isScreenOpen` is set. Both
 * flags are read through hooks, so the cover comes and goes without a prop from the view that
 * holds the secret. Its button stops the share through the live store, which also updates the
 * flags read here.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { useBareSecret } from '../../../platform/screenGuard'
import { TopLayer } from '../../../platform/TopLayer'
import { Text } from '../../../ui/Text'
import { theme } from '../../../ui/theme'
import { GradientButton } from '../../../ui/walletKit'
import { useLive } from '../../useLive'

/** Everybody in the room would read a secret that is opened while I share my screen. */
export function SecretCover() {
  const t = useT()
  const isSecretOpen = useBareSecret()
  const isScreenOpen = useLive((live) => live.isScreenOpen)
  // The cover itself depends on `isScreenOpen`, not on this: without `myScreen` the secret stays
  // hidden, but there is no button.
  const isSharing = useLive(({ myScreen }) => !!myScreen)
  return (
    <TopLayer visible={isSecretOpen && isScreenOpen}>
      <View style={styles.cover} testID="secret-cover">
        <Text style={styles.title}>{t('分享屏幕时已隐藏')}</Text>
        <Text style={styles.hint}>{t('这里有只属于你的秘密内容,停止分享后才会显示。')}</Text>
        {isSharing && (
          <GradientButton
            label={t('停止分享')}
            onPress={() => void useLive.getState().stopScreenShare(null)}
          />
        )}
      </View>
    </TopLayer>
  )
}

const styles = StyleSheet.create({
  cover: {
    flex: 1,
    justifyContent: 'center',
    gap: 14,
    paddingHorizontal: 32,
    backgroundColor: theme.color.bg,
  },
  title: { fontFamily: theme.ff.bold, fontSize: 20, textAlign: 'center', color: theme.color.text },
  hint: { marginBottom: 10, lineHeight: 20, textAlign: 'center', color: theme.color.muted },
})
