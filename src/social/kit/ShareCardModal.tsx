import { useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { type LangCode, useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { captureView } from '../../platform/captureView'
import { localFiles } from '../../platform/localFiles'
import { DialogCard } from '../../ui/DialogCard'
import { Text } from '../../ui/Text'
import { useBusy } from '../../ui/useBusy'
import { GradientButton } from '../../ui/walletKit'
import { type ShareCard, ShareCardPicture } from './ShareCardPicture'

type Props = { card: ShareCard | null; lang: LangCode; onClose: () => void }

/** Shows a trading result as a picture and offers it to other apps. Nothing without a card. */
export function ShareCardModal({ card, lang, onClose }: Props) {
  const t = useT()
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
      <GradientButton label={t('分享战报')} loading={busy} onPress={share} />
      <Pressable role="button" onPress={onClose} style={styles.cancel}>
        <Text style={styles.cancelText}>{t('取消')}</Text>
      </Pressable>
    </DialogCard>
  )
}

const styles = StyleSheet.create({
  frame: { gap: 12, padding: 0, backgroundColor: 'transparent' },
  cancel: { alignItems: 'center', paddingVertical: 8 },
  cancelText: { fontSize: 15, fontWeight: '600', color: '#fff' },
})
