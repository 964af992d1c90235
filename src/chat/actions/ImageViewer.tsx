import { Image } from 'expo-image'
import { useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Modal } from '../../platform/Modal'
import { centred } from '../../ui/theme'
import { saveToAlbum } from './files'
import { ViewerButton, ViewerClose, viewerFoot } from './viewerKit'

type Props = { url: string; thumb?: string; onClose: () => void }

/** One picture over the whole screen: the small copy first, the full one when asked for. */
export function ImageViewer({ url, thumb, onClose }: Props) {
  const t = useT()
  const [shown, setShown] = useState(thumb || url)
  const [status, setStatus] = useState<'loading' | 'shown'>('loading')

  const showFull = () => {
    setStatus('loading')
    setShown(url)
  }

  return (
    <Modal transparent animationType="fade" onRequestClose={onClose}>
      <View style={styles.screen}>
        <Pressable style={StyleSheet.absoluteFill} onPress={onClose} tabIndex={-1}>
          <Image
            source={shown}
            contentFit="contain"
            alt=""
            onLoad={() => setStatus('shown')}
            onError={() => setStatus('shown')}
            style={styles.picture}
          />
        </Pressable>
        {status === 'loading' && <ActivityIndicator size="large" color="#fff" />}
        <ViewerClose onPress={onClose} />
        <View style={viewerFoot}>
          {shown !== url && <ViewerButton label={t('查看原图')} onPress={showFull} />}
          <ViewerButton label={t('保存到相册')} onPress={() => void saveToAlbum(url, 'image')} />
        </View>
      </View>
    </Modal>
  )
}

const styles = StyleSheet.create({
  screen: { ...centred, flex: 1, backgroundColor: 'rgba(4,6,12,0.96)' },
  picture: { flex: 1 },
})
