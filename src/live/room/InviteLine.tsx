/*
 * Shows a one-line, tappable hint that nobody has come yet, with an invitation to ask friends; the
 * caller decides when it appears and what a tap does.
 */
import { Pressable, StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { ff } from '../../ui/theme'

/** For a host who is still alone. */
export function InviteLine({ onPress }: { onPress: () => void }) {
  const t = useT()
  // The invitation is nested in the outer text, so both wrap as one line of text and the whole
  // pill reacts to a tap.
  return (
    <Pressable role="button" hitSlop={6} onPress={onPress} style={styles.line}>
      <Text style={styles.text}>
        {`${t('还没有人来')} · `}
        <Text style={styles.invite}>{t('邀请好友')}</Text>
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  line: {
    alignSelf: 'center',
    marginTop: 6,
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderRadius: 999,
    backgroundColor: 'rgba(0,0,0,0.34)',
  },
  text: { fontSize: 13, color: '#E5E7EB' },
  invite: { fontFamily: ff.bodySemi, color: '#fff' },
})
