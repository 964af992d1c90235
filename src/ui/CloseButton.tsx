import { StyleSheet, View } from 'react-native'
import { useT } from '../i18n/i18n'
import { Icon } from './Icon'
import { Touch } from './Touch'
import { disc } from './theme'
import { tc } from './tradePalette'

/** The close button in the title row of a sheet. */
export function CloseButton({ onPress }: { onPress: () => void }) {
  const t = useT()
  return (
    <Touch aria-label={t('关闭')} onPress={onPress} style={styles.area}>
      <View style={[styles.round, { backgroundColor: tc.closeBg }]}>
        <Icon name="close" size={16} color={tc.closeIcon} />
      </View>
    </Touch>
  )
}

const styles = StyleSheet.create({
  // Enlarges the touch area without changing the layout.
  area: { padding: 6, margin: -6 },
  round: disc(32),
})
