import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { requireLogin } from '../../../account/requireLogin'
import { useSession } from '../../../account/session'
import { type PnlSummary, Social, type SocialProfile } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { SubHeader } from '../../../ui/headers'
import { Icon } from '../../../ui/Icon'
import { LinkButton } from '../../../ui/LinkButton'
import { LoadNote, Note } from '../../../ui/Note'
import { Text } from '../../../ui/Text'
import { type Palette, S, useTheme, useThemedStyles } from '../../../ui/theme'
import { useLoad } from '../../../ui/useLoad'
import { GradientButton } from '../../../ui/walletKit'
import { ShareCardModal } from '../../kit/ShareCardModal'
import { resultCard } from '../../kit/ShareCardPicture'
import { useLang } from '../../kit/useLang'
import { achievementsOf } from './achievements'
import { BadgeTokenRow } from './BadgeTokenRow'

/** What the user's own trading has earned besides money. */
export function BadgeWallScreen() {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  return (
    <View style={S.screen}>
      <SubHeader title={t('徽章墙')} />
      {userId ? (
        <OwnBadges key={userId} />
      ) : (
        <Note
          icon="trophy"
          title={t('登录后查看徽章')}
          text={t('交易与成就将解锁你的专属徽章')}
          action={t('登录')}
          onPress={requireLogin}
        />
      )}
    </View>
  )
}

async function read() {
  const [{ profile }, pnl] = await Promise.all([
    Social.profile(),
    Social.pnlMe().catch(() => undefined), // the profile's own badge shows without
  ])
  if (!profile) throw new Error('an answer without its profile')
  return { profile, pnl }
}

function OwnBadges() {
  const { load, retry } = useLoad('', read, 'badges')
  if (load.status !== 'ready') return <LoadNote load={load} onRetry={retry} />
  const { profile, pnl } = load.answer
  return (
    <ScrollView contentContainerStyle={{ padding: 16 }}>
      <Achievements profile={profile} pnl={pnl} />
      <TokenTrust positions={pnl?.positions ?? []} />
      {pnl && <ShareResults profile={profile} pnl={pnl} />}
    </ScrollView>
  )
}

function Achievements({ profile, pnl }: { profile: SocialProfile; pnl?: PnlSummary }) {
  const t = useT()
  const { color } = useTheme()
  const styles = useThemedStyles(makeStyles)
  const earned = achievementsOf(profile, pnl)
  return (
    <>
      <Text role="heading" style={styles.section}>
        {t('身份徽章')}
      </Text>
      <View style={[S.card, styles.grid]}>
        {earned.map(({ label, icon, ink }) => (
          <View key={label} style={styles.badge}>
            <View style={[styles.disc, { backgroundColor: `${ink(color)}22` }]}>
              <Icon filled={icon === 'verified'} name={icon} size={22} color={ink(color)} />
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

const FEW = 20

function TokenTrust({ positions }: { positions: NonNullable<PnlSummary['positions']> }) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const [showsAll, setShowsAll] = useState(false)
  if (positions.length === 0) return null
  return (
    <>
      <Text role="heading" style={styles.section}>
        {t('代币信任')}
      </Text>
      <View style={S.card}>
        {(showsAll ? positions : positions.slice(0, FEW)).map((position) => (
          <BadgeTokenRow key={position.tokenKey} pos={position} />
        ))}
      </View>
      {positions.length > FEW && (
        <LinkButton
          label={t(showsAll ? '收起' : '查看更多')}
          onPress={() => setShowsAll(!showsAll)}
        />
      )}
    </>
  )
}

function ShareResults({ profile, pnl }: { profile: SocialProfile; pnl: PnlSummary }) {
  const t = useT()
  const lang = useLang()
  const [isSharing, setSharing] = useState(false)
  return (
    <>
      <GradientButton icon="share" label={t('分享战报')} onPress={() => setSharing(true)} />
      <ShareCardModal
        lang={lang}
        onClose={() => setSharing(false)}
        card={isSharing ? resultCard(profile, pnl) : null}
      />
    </>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    section: { ...S.heading, marginBottom: 10 },
    grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 16 },
    badge: { width: `${100 / 3}%`, alignItems: 'center', gap: 6, paddingHorizontal: 4 },
    disc: {
      width: 52,
      height: 52,
      borderRadius: 26,
      alignItems: 'center',
      justifyContent: 'center',
    },
    label: { fontSize: 12, fontWeight: '600', textAlign: 'center', color: color.text },
    none: { flex: 1, alignItems: 'center', gap: 10, paddingVertical: 20 },
  })
