/*
 * Frames a picture or video that the caller passes as children and lays a spinner, a close button
 * and a foot row of buttons over it. The frame keeps no state of its own: loading is reported by
 * the caller, and both the close button and the system's back request just call onClose, so the
 * caller has to unmount it. Saving goes from the foot button to saveToAlbum with the url and kind
 * given here.
 */
import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useT } from '../../i18n/i18n'
import { Modal } from '../../platform/Modal'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, disc } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'
import { saveToAlbum } from './files'

type Props = {
  /**
   * Used for saving alone; what is seen on the screen comes from the children.
   */
  url: string
  kind: 'image' | 'video'
  isLoading: boolean
  onClose: () => void
  children: ReactNode
  /** Shown before the save button. */
  more?: ReactNode
}

/** The full-screen frame of a picture or video. */
export function Viewer({ url, kind, isLoading, onClose, children, more }: Props) {
  const t = useT()
  // The close button stands 12 below the inset, so an inset of 47 puts it at 59, clear of a notch
  // or status bar.
  const { top } = useSafeAreaInsets()
  return (
    <Modal animationType="fade" onRequestClose={onClose}>
      <View style={styles.screen}>
        {children}
        {isLoading && <ActivityIndicator size="large" color="#fff" style={styles.spinner} />}
        <Touch
          aria-label={t('关闭')}
          hitSlop={8}
          onPress={onClose}
          style={[styles.close, { top: top + 12 }]}
        >
          <Icon name="close" size={20} color="#fff" />
        </Touch>
        <View style={styles.foot}>
          {more}
          <ViewerButton label={t('保存到相册')} onPress={() => void saveToAlbum(url, kind)} />
        </View>
      </View>
    </Modal>
  )
}

export function ViewerButton({ label, onPress }: { label: string; onPress: () => void }) {
  // Wrapped here, so that callers who build buttons for `more` can pass a plain callback.
  const press = useSingleTap(onPress)
  return (
    <Touch onPress={press} style={styles.button}>
      <Text style={styles.label}>{label}</Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  screen: { ...centred, flex: 1, backgroundColor: '#000' },
  spinner: { pointerEvents: 'none' },
  close: { ...disc(38), position: 'absolute', end: 16, backgroundColor: 'rgba(255,255,255,0.18)' },
  foot: {
    position: 'absolute',
    bottom: 36,
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: 12,
    paddingHorizontal: 16,
  },
  button: {
    paddingHorizontal: 18,
    paddingVertical: 10,
    borderRadius: 20,
    backgroundColor: 'rgba(255,255,255,0.18)',
  },
  label: { color: '#fff', fontSize: 14, fontWeight: '600' },
})
