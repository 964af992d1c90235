/*
 * Shows one picture inside the shared Viewer frame and tracks which source is displayed and which
 * has finished. Pressing the picture closes the viewer, and the extra button exists only while the
 * original is not shown.
 */
import { Image } from 'expo-image'
import { useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Viewer, ViewerButton } from './viewerKit'

type Props = { url: string; thumb?: string; onClose: () => void }

/** Shows a picture in full screen: first the thumbnail, and the original on request. */
export function ImageViewer({ url, thumb, onClose }: Props) {
  const t = useT()
  // An empty thumbnail also falls back to the original, and then no button appears.
  const [shown, setShown] = useState(thumb || url)
  // Holds the finished source rather than a flag, so switching to the original makes `loaded`
  // differ from `shown` and loading starts again by itself.
  const [loaded, setLoaded] = useState<string>()
  // Also runs on an error, or the loading state would never end.
  const end = () => setLoaded(shown)
  return (
    <Viewer
      url={url}
      kind="image"
      isLoading={loaded !== shown}
      onClose={onClose}
      more={shown !== url && <ViewerButton label={t('查看原图')} onPress={() => setShown(url)} />}
    >
      <Pressable style={StyleSheet.absoluteFill} onPress={onClose} tabIndex={-1}>
        <Image
          source={shown}
          contentFit="contain"
          alt=""
          onLoad={end}
          onError={end}
          style={{ flex: 1 }}
        />
      </Pressable>
    </Viewer>
  )
}
