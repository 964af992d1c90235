import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { disc } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'

/** The cross over a picture or video. */
export function ViewerClose({ onPress }: { onPress: () => void }) {
  const t = useT()
  const { top } = useSafeAreaInsets()
  return (
    <Touch
      aria-label={t('关闭')}
      hitSlop={8}
      onPress={onPress}
      style={[styles.close, { top: top + 12 }]}
    >
      <Icon name="close" size={20} color="#fff" />
    </Touch>
  )
}

export function ViewerButton({ label, onPress }: { label: string; onPress: () => void }) {
  const press = useSingleTap(onPress)
  return (
    <Touch onPress={press} style={styles.button}>
      <Text style={styles.label}>{label}</Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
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

/** Where the buttons of a viewer stand. */
export const viewerFoot = styles.foot
