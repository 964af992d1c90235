import { useRef } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { type LangCode, useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { captureView } from '../../platform/captureView'
import { localFiles } from '../../platform/localFiles'
import { DialogCard } from '../../ui/DialogCard'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { type ShareCard, ShareCardPicture } from './ShareCardPicture'

type Props = { card: ShareCard | null; lang: LangCode; onClose: () => void }

/** Shows a trading result as a picture and offers it to other apps. Nothing without a card. */
export function ShareCardModal({ card, lang, onClose }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const picture = useRef<View>(null)
  const { busy, run } = useBusy()

  const share = () =>
    run(async () => {
      const title = t('分享战报')
      try {
        const file = await captureView(picture, { format: 'png', quality: 1 })
        const details = { name: 'zelvian-result.png', mimeType: 'image/png', title }
        // Whoever closes the dialog has changed their mind.
        await localFiles.share(file, details).catch(() => {})
      } catch {
        Alert.alert(title, t('生成图片失败,请重试'))
      }
    })

  if (!card) return null
  return (
    <DialogCard onClose={onClose} style={styles.frame}>
      <View ref={picture} collapsable={false}>
        <ShareCardPicture card={card} lang={lang} />
      </View>
      <Pressable role="button" disabled={busy} onPress={share} style={styles.share}>
        {busy ? (
          <ActivityIndicator size="small" color="#fff" />
        ) : (
          <Text style={styles.shareText}>{t('分享战报')}</Text>
        )}
      </Pressable>
      <Pressable role="button" onPress={onClose} style={styles.cancel}>
        <Text style={styles.cancelText}>{t('取消')}</Text>
      </Pressable>
    </DialogCard>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    frame: { gap: 12, padding: 0, backgroundColor: 'transparent' },
    share: {
      height: 48,
      borderRadius: 14,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: color.primary,
    },
    shareText: { fontSize: 15, fontWeight: '700', color: color.onPrimary },
    cancel: { alignItems: 'center', paddingVertical: 8 },
    cancelText: { fontSize: 15, fontWeight: '600', color: '#fff' },
  })
