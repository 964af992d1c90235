import { useEffect, useState } from 'react'
import { AppState, Pressable, View } from 'react-native'
import { useSession } from '../account/session'
import { useT } from '../i18n/i18n'
import { Text } from '../ui/Text'
import { theme } from '../ui/theme'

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

  const retry = async () => {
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
        height: 30,
        flexDirection: 'row',
        alignItems: 'center',
        paddingHorizontal: 16,
        gap: 12,
        backgroundColor: theme.color.surface2,
      }}
    >
      <Text numberOfLines={1} style={{ flex: 1, fontSize: 12, color: theme.color.muted }}>
        {t('网络已断开,显示的是上次的数据')}
      </Text>
      <Pressable onPress={retry} disabled={busy} hitSlop={8} accessibilityRole="button">
        <Text
          style={{
            fontSize: 12,
            fontFamily: theme.ff.bodySemi,
            color: busy ? theme.color.muted : theme.color.primary,
          }}
        >
          {t(busy ? '重试中…' : '重试')}
        </Text>
      </Pressable>
    </View>
  )
}
