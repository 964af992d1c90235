/*
 * Shows a thin strip while the session is offline and nothing otherwise. The session's offline
 * value chooses between two cases: a refused sign-in leads to a dialog with ways out, and any
 * other reason gets a retry, which also runs when the app returns to the foreground.
 */
import { useEffect } from 'react'
import { AppState, StyleSheet, View } from 'react-native'
import { useSession, useSessionOf } from '../account/session'
import { useT } from '../i18n/i18n'
import { navigationRef } from '../navigation/navigationRef'
import { Alert } from '../platform/alert'
import { OneLine, Text } from '../ui/Text'
import { Touch } from '../ui/Touch'
import { color, ff, inRow, S } from '../ui/theme'
import { useBusy } from '../ui/useBusy'

/** Offers to export the keys, because the user may not be able to sign in again. */
function explainRefusal(t: (text: string) => string) {
  // Reads the session at the moment of the tap. The function runs from an event handler, where
  // hooks can't be called.
  const { wallet, logout, openOnboarding } = useSession.getState()
  Alert.alert(
    t('服务已结束你这次登录'),
    t('请重新登录。如果登录不了,请先导出私钥:钱包里的资产仍然是你的。'),
    [
      { text: t('取消'), style: 'cancel' },
      ...(wallet
        ? [
            {
              text: t('导出私钥'),
              onPress: () => navigationRef.navigate('SecurityCenter', { walletId: wallet.id }),
            },
          ]
        : []),
      { text: t('重新登录'), onPress: () => void logout().then(() => openOnboarding()) },
    ],
  )
}

/** The offline banner. */
export function OfflineStrip() {
  const t = useT()
  const { offline, retryOnline } = useSessionOf('offline', 'retryOnline')
  const { busy, run } = useBusy()

  useEffect(() => {
    // The listener exists only while offline, and it also asks again after a refusal.
    if (!offline) return
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') void retryOnline()
    })
    return () => subscription.remove()
  }, [offline, retryOnline])

  // This return has to stay below the hooks, since React needs the same hooks in every render.
  if (!offline) return null

  const isRefused = offline === 'refused'

  const retry = () => (isRefused ? explainRefusal(t) : void run(retryOnline))

  return (
    <View style={styles.strip}>
      <OneLine style={[S.small, { flex: 1 }]}>
        {t(isRefused ? '服务已结束你这次登录' : '网络已断开,显示的是上次的数据')}
      </OneLine>
      <Touch onPress={retry} disabled={busy} hitSlop={8}>
        <Text style={[styles.way, busy && S.muted]}>
          {t(isRefused ? '查看' : busy ? '重试中…' : '重试')}
        </Text>
      </Touch>
    </View>
  )
}

const styles = StyleSheet.create({
  strip: { ...inRow, height: 30, paddingHorizontal: 16, gap: 12, backgroundColor: color.surface2 },
  way: { fontSize: 12, fontFamily: ff.bodySemi, color: color.blueInk },
})
