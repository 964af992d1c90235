/*
 * Shows the signed-in user's earned badges, the trust marks of the tokens they traded and a button
 * to share their results. OwnBadges loads the profile once and hands parts of the answer to the
 * sections, which request no profile of their own. The trading results are optional throughout:
 * without them the badges rest on the profile alone, and the token section and the share button
 * are left out.
 */
import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { requireLogin } from '../../../account/requireLogin'
import { useSession } from '../../../account/session'
import type { PnlSummary } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { EmptyState, LoadState } from '../../../ui/EmptyState'
import { Screen } from '../../../ui/headers'
import { Icon } from '../../../ui/Icon'
import { LinkButton } from '../../../ui/LinkButton'
import { Heading, OneLine, Text } from '../../../ui/Text'
import { color, disc, inRow, S } from '../../../ui/theme'
import { GradientButton } from '../../../ui/walletKit'
import { ShareCardModal } from '../../kit/ShareCardModal'
import { TokenTrustChip } from '../../kit/TokenTrustChip'
import { type ShownProfile, useProfile } from '../../profile/useProfile'
import { achievementsOf } from './achievements'

/** The user's trading achievements. */
export function BadgeWallScreen() {
  const t = useT()
  // OwnBadges is mounted only with a user id, so the own profile isn't requested while signed out.
  const userId = useSession(({ user }) => user?.id)
  return (
    <Screen title={t('徽章墙')}>
      {userId ? (
        <OwnBadges />
      ) : (
        <EmptyState
          icon="trophy"
          title={t('登录后查看徽章')}
          text={t('交易与成就将解锁你的专属徽章')}
          action={t('登录')}
          onPress={requireLogin}
        />
      )}
    </Screen>
  )
}

function OwnBadges() {
  const t = useT()
  // Called without a handle, which loads the user's own profile, the one case that comes with pnl.
  const { load, retry } = useProfile()
  if (load.status !== 'ready') return <LoadState load={load} onRetry={retry} />
  // pnl is undefined if its request failed, even though the load is ready.
  const { profile, pnl } = load.answer
  return (
    <ScrollView contentContainerStyle={{ padding: 16 }}>
      <Achievements {...load.answer} />
      <TokenTrust positions={pnl?.positions ?? []} />
      {pnl && (
        <ShareCardModal
          user={profile}
          pnl={pnl}
          button={(open) => <GradientButton icon="share" label={t('分享战报')} onPress={open} />}
        />
      )}
    </ScrollView>
  )
}

/**
 * Each badge's label is both its text to translate and its row key, so achievementsOf must not
 * return the same label twice. The disc appends 22 to the ink as hex alpha, which needs a colour
 * of six hex digits.
 */
function Achievements({ profile, pnl }: ShownProfile) {
  const t = useT()
  // pnl may be undefined here and is passed on as it is. An empty result shows a hint inside the
  // card, so the heading never stands alone.
  const earned = achievementsOf(profile, pnl)
  return (
    <>
      <Heading style={styles.section}>{t('身份徽章')}</Heading>
      <View style={[S.card, styles.grid]}>
        {earned.map(({ label, icon, ink }) => (
          <View key={label} style={styles.badge}>
            <View style={[styles.disc, { backgroundColor: `${ink}22` }]}>
              <Icon filled={icon === 'verified'} name={icon} size={22} color={ink} />
            </View>
            <Text numberOfLines={2} style={styles.label}>
              {t(label)}
            </Text>
          </View>
        ))}
        {earned.length === 0 && (
          <View style={styles.none}>
            <Icon name="trophy" size={28} color={color.muted} />
            <Text style={S.emptyText}>{t('还没有徽章,开始交易解锁成就')}</Text>
          </View>
        )}
      </View>
    </>
  )
}

/**
 * With 25 tokens, 20 are listed and a button reveals the rest. With exactly 20 there is no button,
 * as nothing is hidden.
 */
const MAX_TOKENS = 20

/** The tokens that the user has traded, with their trust badges. */
function TokenTrust({ positions }: { positions: NonNullable<PnlSummary['positions']> }) {
  const t = useT()
  // Starts collapsed, and tapping the button again collapses the list. It has to stay above the
  // early return, since hooks must run on every render, also when the list is empty.
  const [showsAll, setShowsAll] = useState(false)
  // Leaves out the heading and the card as well.
  if (positions.length === 0) return null
  return (
    <>
      <Heading style={styles.section}>{t('代币信任')}</Heading>
      <View style={S.card}>
        {(showsAll ? positions : positions.slice(0, MAX_TOKENS)).map(({ tokenKey, symbol }) => (
          <View key={tokenKey} style={styles.token}>
            <OneLine style={styles.symbol}>{symbol || tokenKey}</OneLine>
            <TokenTrustChip always tokenKey={tokenKey} />
          </View>
        ))}
      </View>
      {positions.length > MAX_TOKENS && (
        <LinkButton
          label={t(showsAll ? '收起' : '查看更多')}
          onPress={() => setShowsAll(!showsAll)}
        />
      )}
    </>
  )
}

/**
 * A badge takes a third of the width, so the wrapping grid has three columns; four badges make two
 * rows, 16 apart. The hint for no badges grows to fill the whole row instead.
 */
const styles = StyleSheet.create({
  section: { ...S.heading, marginBottom: 10 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 16 },
  badge: { width: `${100 / 3}%`, alignItems: 'center', gap: 6, paddingHorizontal: 4 },
  disc: disc(52),
  label: { fontSize: 12, fontWeight: '600', textAlign: 'center', color: color.text },
  none: { flex: 1, alignItems: 'center', gap: 10, paddingVertical: 20 },
  token: { ...inRow, gap: 10, paddingVertical: 9 },
  symbol: { flex: 1, fontSize: 14, fontWeight: '700', color: color.text },
})
