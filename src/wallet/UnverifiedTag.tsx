import { StyleSheet } from 'react-native'
import { useT } from '../i18n/i18n'
import { Text } from '../ui/Text'

/** Marks tokens that aren't on any list, because anybody can copy a known name. */
export function UnverifiedTag() {
  const t = useT()
  return <Text style={styles.tag}>{t('未验证')}</Text>
}

const styles = StyleSheet.create({
  tag: {
    flexShrink: 0,
    fontSize: 11,
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: 8,
    overflow: 'hidden',
    color: '#8A5A12',
    backgroundColor: 'rgba(196,138,30,0.14)',
  },
})
