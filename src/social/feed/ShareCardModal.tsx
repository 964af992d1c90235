/*
 * Shows a card in a dialog, captures the drawn view as a PNG and hands the file to
 * localFiles.share. The caller controls visibility through card, while this component tracks
 * whether a share is running. The backdrop, the cancel button and the system's back action all
 * lead to onClose.
 */
import { useRef, useState } from 'react'
import { ActivityIndicator, Modal, Pressable, StyleSheet, View } from 'react-native'
import { type LangCode, useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { captureView } from '../../platform/captureView'
import { localFiles } from '../../platform/localFiles'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { type ShareCard, ShareCardPicture } from './ShareCardPicture'

type Props = { card: ShareCard | null; lang: LangCode; onClose: () => void }

/** Shows a trading result as a picture and offers it to other apps. Nothing without a card. */
export function ShareCardModal({ card, lang, onClose }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const picture = useRef<View>(null)
  // A ref changes at once, while busy takes effect only with the next render. A second tap in
  // between would otherwise start a second capture.
  const isSharing = useRef(false)
  const [busy, setBusy] = useState(false)

  async function share() {
    if (isSharing.current) return
    isSharing.current = true
    setBusy(true)
    const title = t('分享战报')
    try {
      // A failed capture skips the share and ends in the alert below. A rejected share has its own
      // catch, so it raises no alert.
      const file = await captureView(picture, { format: 'png', quality: 1 })
      const details = { name: 'zelvian-result.png', mimeType: 'image/png', title }
      // Whoever closes the dialog has changed their mind.
      await localFiles.share(file, details).catch(() => {})
    } catch {
      Alert.alert(title, t('生成图片失败,请重试'))
    }
    // Reached after success and failure alike, since both catches swallow the error. Otherwise the
    // button would stay disabled.
    isSharing.current = false
    setBusy(false)
  }

  if (!card) return null
  // collapsable is off because Android may drop a plain layout View from the native tree, which
  // would leave the ref nothing to capture.
  return (
    <Modal transparent animationType="fade" onRequestClose={onClose}>
      <View style={styles.layer}>
        <Pressable tabIndex={-1} onPress={onClose} style={styles.backdrop} />
        <View style={styles.sheet}>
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
        </View>
      </View>
    </Modal>
  )
}

/**
 * The backdrop and the white cancel text are the same in each theme, because that text sits on the
 * dark backdrop and not on a themed surface.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    layer: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 20 },
    backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(8,16,32,0.62)' },
    sheet: { width: '100%', maxWidth: 360, gap: 12 },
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
