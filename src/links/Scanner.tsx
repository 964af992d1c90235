import { useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useT } from '../i18n/i18n'
import { Text } from '../ui/Text'
import { theme } from '../ui/theme'
import { QrCamera } from './QrCamera'
import { readQrPicture } from './readQrPicture'
import type { ScannerProps } from './ScannerModal'
import { parseScanned } from './scanRouting'

export function Scanner(props: ScannerProps) {
  const t = useT()
  const insets = useSafeAreaInsets()
  const handled = useRef(false)

  const handle = (scanned: string) => {
    if (handled.current) return
    handled.current = true
    const text = scanned.trim()
    if (props.onWalletConnect && /^wc:/i.test(text)) props.onWalletConnect(text)
    else if (!props.onRaw?.(text)) props.onResult(parseScanned(text))
    props.onClose()
  }

  const pickPicture = async () => {
    const text = await readQrPicture(t)
    if (text) handle(text)
  }

  return (
    <View style={[styles.screen, { paddingTop: insets.top }]}>
      <View style={styles.bar}>
        <Pressable style={styles.side} onPress={props.onClose} accessibilityRole="button">
          <Text style={styles.action}>{t('关闭')}</Text>
        </Pressable>
        <Text numberOfLines={1} style={styles.title}>
          {t(props.title ?? '扫描收款地址')}
        </Text>
        <View style={[styles.side, { alignItems: 'flex-end' }]}>
          {props.allowAlbum && (
            <Pressable onPress={() => void pickPicture()} accessibilityRole="button">
              <Text style={styles.action}>{t('相册')}</Text>
            </Pressable>
          )}
        </View>
      </View>
      <QrCamera onCode={handle} />
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000' },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    height: 52,
    paddingHorizontal: 16,
    backgroundColor: theme.color.bg,
  },
  side: { minWidth: 56 },
  action: { fontFamily: theme.ff.bodyMed, fontSize: 15, color: theme.color.primary },
  title: {
    flex: 1,
    textAlign: 'center',
    fontFamily: theme.ff.bold,
    fontSize: 17,
    color: theme.color.text,
  },
})
