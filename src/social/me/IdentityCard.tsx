import { useNavigation } from '@react-navigation/native'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import type { SocialProfile } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'

type Props = {
  userId: number
  profile?: SocialProfile
  loading: boolean
  onSaved: (profile: SocialProfile) => void
}

/** The user as others see them. */
export function IdentityCard({ userId, profile, loading, onSaved }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  const { handle } = profile ?? {}
  const at = handle ? `@${handle}` : ''

  const count = (label: string, n: number | undefined, rel: 'following' | 'followers') => (
    <Pressable
      disabled={!handle}
      accessibilityRole="button"
      onPress={() => handle && navigate('Relations', { handle, rel })}
    >
      <Text style={styles.figure}>{profile ? (n ?? 0) : '-'}</Text>
      <Text style={styles.small}>{t(label)}</Text>
    </Pressable>
  )

  return (
    <View style={[S.card, { gap: 16 }]}>
      <Pressable style={styles.row} accessibilityRole="button" onPress={() => navigate('Profile')}>
        <PersonAvatar person={{ userId, avatarUrl: profile?.avatarUrl }} size={56} />
        <View style={{ flex: 1, alignItems: 'flex-start' }}>
          {loading && !profile ? (
            <ActivityIndicator color={theme.color.primary} />
          ) : (
            <Text numberOfLines={1} adjustsFontSizeToFit minimumFontScale={0.7} style={styles.name}>
              {profile?.displayName || at || t('设置昵称')}
            </Text>
          )}
          {!!profile?.displayName && <Text style={styles.small}>{at}</Text>}
        </View>
        <Icon name="chevron-right" size={18} color={theme.color.muted} />
      </Pressable>
      <View style={[styles.row, styles.counts]}>
        {count('关注', profile?.followingCount, 'following')}
        {count('粉丝', profile?.followerCount, 'followers')}
        <Pressable
          disabled={!profile}
          accessibilityRole="button"
          onPress={() => profile && navigate('ProfileEdit', { profile, onSaved })}
          style={[styles.edit, !profile && S.btnDisabled]}
        >
          <Text style={styles.editText}>{t('编辑资料')}</Text>
        </Pressable>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  // On a narrow screen the button goes below the counts, which are never cut.
  counts: { flexWrap: 'wrap', columnGap: 24 },
  name: { fontFamily: theme.ff.bold, fontSize: 18, color: theme.color.text },
  figure: { fontFamily: theme.ff.bold, fontSize: 18, color: theme.color.text },
  small: { fontSize: 13, color: theme.color.muted },
  edit: {
    marginStart: 'auto',
    paddingHorizontal: 16,
    paddingVertical: 9,
    borderRadius: theme.radius.pill,
    backgroundColor: theme.color.surface2,
  },
  editText: { fontFamily: theme.ff.bodySemi, fontSize: 14, color: theme.color.text },
})
