/*
 * Draws the top card of a profile from its props alone, without loading anything. Name, biography
 * and address each adapt to what is missing, and the two counts lead to the matching list on the
 * Relations screen. A tap on the address copies it in full, although only the short form is shown.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { SocialProfile } from '../../api/social'
import { shortAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { copyText } from '../../ui/copyText'
import { Icon } from '../../ui/Icon'
import { leftToRight } from '../../ui/leftToRight'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Heading, OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow, S } from '../../ui/theme'
import { VerifiedMark } from '../kit/marks'
import { nameOf } from '../kit/nameOf'

type Props = {
  profile: SocialProfile
  /** Shown if the user has no biography. */
  noBio?: string
  /** The user's wallet address. A tap copies it. */
  address?: string
  /**
   * Drawn inside the card, below the counts.
   */
  children?: ReactNode
}

/** Name, biography and numbers of followers. */
export function ProfileHead({ profile, noBio, address, children }: Props) {
  const t = useT()
  const { push } = useStack()
  // A profile without counts shows 0 for both.
  const { handle, followerCount = 0, followingCount = 0 } = profile
  // `||` rather than `??`, so an empty biography gives way to `noBio` too. The style further down
  // tests `profile.bio` again, which is how the substitute text comes out muted. If both are
  // empty, the line is left out.
  const bio = profile.bio || noBio
  const name = nameOf(profile)

  // `rel` travels with the handle as a route parameter and decides which of the two lists opens.
  const count = (label: string, n: number, rel: 'followers' | 'following') => (
    <Touch onPress={() => push('Relations', { handle, rel })}>
      <Text style={styles.figure}>{n}</Text>
      <Text style={styles.small}>{label}</Text>
    </Touch>
  )

  // The name starts at 20 points and may shrink to 0.7 of that, 14 points, before it is cut off.
  // "Ann Lee" contains a space and may use two lines, whereas "Annabel" has to fit on one.
  return (
    <View style={S.card}>
      <View style={styles.who}>
        <PersonAvatar person={profile} size={76} />
        <View style={{ flex: 1 }}>
          <View style={styles.nameLine}>
            <Heading
              numberOfLines={/\s/.test(name) ? 2 : 1} // keeps a single word on one line
              adjustsFontSizeToFit
              minimumFontScale={0.7}
              style={styles.name}
            >
              {name}
            </Heading>
            {profile.verified && <VerifiedMark size={17} />}
          </View>
          {!!profile.displayName && (
            <OneLine style={[styles.small, leftToRight]}>@{handle}</OneLine>
          )}
        </View>
      </View>
      {!!bio && <Text style={[styles.bio, !profile.bio && S.muted]}>{bio}</Text>}
      {!!address && (
        <Touch
          aria-label={`${t('复制地址')} ${address}`}
          hitSlop={6}
          onPress={() => void copyText(address)}
          style={styles.address}
        >
          <Text style={styles.small}>{shortAddress(address)}</Text>
          <Icon name="copy" size={13} color={color.muted} />
        </Touch>
      )}
      <View style={styles.counts}>
        {count(t('粉丝'), followerCount, 'followers')}
        {count(t('关注', '关注的人'), followingCount, 'following')}
      </View>
      {children}
    </View>
  )
}

/**
 * `flexShrink` on the name makes a long one give up width, so the verified mark beside it stays in
 * view.
 */
const styles = StyleSheet.create({
  who: { ...inRow, gap: 14 },
  nameLine: { ...inRow, gap: 5 },
  name: { flexShrink: 1, fontSize: 20, fontWeight: '800', color: color.text },
  small: { marginTop: 2, fontSize: 13, color: color.muted },
  bio: { marginTop: 14, fontSize: 14, lineHeight: 21, color: color.text },
  address: { ...inRow, gap: 6, marginTop: 10 },
  counts: { flexDirection: 'row', gap: 32, marginTop: 16 },
  figure: { fontSize: 18, fontWeight: '800', color: color.text },
})
