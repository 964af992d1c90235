/*
 * Shows the user's avatar, name and follow counts, with ways to the profile, the two lists of
 * relations and the editor. The parent owns the profile and its loading state; the card only
 * renders them and hands `onSaved` on to the editor. It also works before the profile has arrived,
 * with placeholders and with the counts and the edit button disabled.
 */
import { useNavigation } from '@react-navigation/native'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { SocialProfile } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow, S, theme } from '../../ui/theme'

type Props = {
  userId: number
  profile?: SocialProfile
  loading: boolean
  /**
   * Passed to the edit screen as a navigation parameter, so the card itself never calls it.
   */
  onSaved: (profile: SocialProfile) => void
}

/** Shows the user's own profile as others see it. */
export function IdentityCard({ userId, profile, loading, onSaved }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  const { handle } = profile ?? {}
  // Stays empty without a handle, so that the name below can fall through to the prompt to set one
  // instead of showing a bare `@`.
  const at = handle ? `@${handle}` : ''

  // A dash means that the profile isn't there yet, while a loaded profile without the number shows
  // 0. The lists are opened by handle, so without one the count can't be pressed.
  const count = (label: string, n: number | undefined, rel: 'following' | 'followers') => (
    <Touch disabled={!handle} onPress={() => handle && navigate('Relations', { handle, rel })}>
      <Text style={styles.figure}>{profile ? (n ?? 0) : '-'}</Text>
      <Text style={S.hint}>{t(label)}</Text>
    </Touch>
  )

  // The spinner shows only while there is no profile, so a reload keeps the name in place. The
  // name is the display name, else the handle, else the prompt. The handle gets its own line only
  // below a display name, as it would otherwise appear twice.
  return (
    <View style={[S.card, { gap: 16 }]}>
      <Touch style={styles.row} onPress={() => navigate('Profile')}>
        <PersonAvatar person={{ userId, avatarUrl: profile?.avatarUrl }} size={56} />
        <View style={{ flex: 1, alignItems: 'flex-start' }}>
          {loading && !profile ? (
            <ActivityIndicator color={color.primary} />
          ) : (
            <OneLine fit={0.7} style={styles.name}>
              {profile?.displayName || at || t('设置昵称')}
            </OneLine>
          )}
          {!!profile?.displayName && <Text style={S.hint}>{at}</Text>}
        </View>
        <Icon name="chevron-right" size={18} color={color.muted} />
      </Touch>
      <View style={[styles.row, styles.counts]}>
        {count('关注', profile?.followingCount, 'following')}
        {count('粉丝', profile?.followerCount, 'followers')}
        <Touch
          disabled={!profile}
          onPress={() => profile && navigate('ProfileEdit', { profile, onSaved })}
          style={[styles.edit, !profile && S.btnDisabled]}
        >
          <Text style={styles.editText}>{t('编辑资料')}</Text>
        </Touch>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 14 },
  // On narrow screens, the button wraps below the numbers.
  counts: { flexWrap: 'wrap', columnGap: 24 },
  name: { fontFamily: ff.bold, fontSize: 18, color: color.text },
  figure: { fontFamily: ff.bold, fontSize: 18, color: color.text },
  edit: {
    marginStart: 'auto',
    paddingHorizontal: 16,
    paddingVertical: 9,
    borderRadius: theme.radius.pill,
    backgroundColor: color.surface2,
  },
  editText: { fontFamily: ff.bodySemi, fontSize: 14, color: color.text },
})
