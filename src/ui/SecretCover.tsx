/*
 * Puts a cover into the top layer while two conditions hold together: `useIsSecretExposed` reports
 * an exposed secret and the caller passes `isShared`. If either ends, the layer is no longer
 * visible.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../i18n/i18n'
import { TopLayer } from '../platform/TopLayer'
import { useIsSecretExposed } from '../platform/useScreenGuard'
import { Text } from './Text'
import { color, ff } from './theme'

/** Hides secrets while the screen is shared. */
export function SecretCover({ isShared, children }: { isShared: boolean; children?: ReactNode }) {
  const t = useT()
  // Called before the conditions are combined, because a hook must run on every render.
  const isSecretOpen = useIsSecretExposed()
  return (
    <TopLayer visible={isSecretOpen && isShared}>
      <View style={styles.cover} testID="secret-cover">
        <Text style={styles.title}>{t('分享屏幕时已隐藏')}</Text>
        <Text style={styles.hint}>{t('这里有只属于你的秘密内容,停止分享后才会显示。')}</Text>
        {children}
      </View>
    </TopLayer>
  )
}

/**
 * `cover` needs its own background, or it would add only texts over the content.
 */
const styles = StyleSheet.create({
  cover: {
    flex: 1,
    justifyContent: 'center',
    gap: 14,
    paddingHorizontal: 32,
    backgroundColor: color.bg,
  },
  title: { fontFamily: ff.bold, fontSize: 20, textAlign: 'center', color: color.text },
  hint: { marginBottom: 10, lineHeight: 20, textAlign: 'center', color: color.muted },
})
