import { useEffect, useState } from 'react'
import { AppState, View } from 'react-native'
import { useSession } from '../account/session'
import { useT } from '../i18n/i18n'
import { navigationRef } from '../navigation/navigationRef'
import { Alert } from '../platform/alert'
import { OneLine, Text } from '../ui/Text'
import { Touch } from '../ui/Touch'
import { color, ff, inRow } from '../ui/theme'

/** An account may be closed: then its keys are all that is left. */
function explainRefusal(t: (text: string) => string) {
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

export function OfflineStrip() {
  const t = useT()
  const offline = useSession((session) => session.offline)
  const retryOnline = useSession((session) => session.retryOnline)
  const [busy, setBusy] = useState(false)

  useEffect(() => {
    if (!offline) return
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') void retryOnline()
    })
    return () => subscription.remove()
  }, [offline, retryOnline])

  if (!offline) return null

  const isRefused = offline === 'refused'

  const retry = async () => {
    if (isRefused) return explainRefusal(t)
    setBusy(true)
    try {
      await retryOnline()
    } finally {
      setBusy(false)
    }
  }

  return (
    <View
      style={{
        ...inRow,
        height: 30,
        paddingHorizontal: 16,
        gap: 12,
        backgroundColor: color.surface2,
      }}
    >
      <OneLine style={{ flex: 1, fontSize: 12, color: color.muted }}>
        {t(isRefused ? '服务已结束你这次登录' : '网络已断开,显示的是上次的数据')}
      </OneLine>
      <Touch onPress={retry} disabled={busy} hitSlop={8}>
        <Text
          style={{
            fontSize: 12,
            fontFamily: ff.bodySemi,
            color: busy ? color.muted : color.blueInk,
          }}
        >
          {t(isRefused ? '查看' : busy ? '重试中…' : '重试')}
        </Text>
      </Touch>
    </View>
  )
}
