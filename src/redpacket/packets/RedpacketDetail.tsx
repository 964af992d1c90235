/*
 * Loads one packet by the ID in the route and shows it as a scrolling list: a summary as the
 * header, then a row for each claim. The load status selects between spinner, error and list.
 * Amounts arrive as text in the token's base units, so the summary and the rows both need the
 * packet's token to format them.
 */
import { FlatList, StyleSheet, View } from 'react-native'
import { type Redpacket, type RedpacketClaimant, Rp } from '../../api/redpacket'
import { fmtT, useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { webHost } from '../../platform/settings'
import { EmptyState, ErrorState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { ItemRow, ruled } from '../../ui/ItemRow'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Spinner } from '../../ui/ScreenFrame'
import { OneLine, Text } from '../../ui/Text'
import { color, ff, S } from '../../ui/theme'
import { useFreshLoad } from '../../ui/useLoad'
import { LinkBox } from '../campaign/LinkBox'
import { baseUnits, fmtRpUnits } from './amounts'
import { clockTime } from './clockTime'
import { rpErrKey, rpErrText } from './errorTexts'
import { modeText, RP } from './looks'

/** Shows a packet and all claimed shares. */
export function RedpacketDetail() {
  const t = useT()
  const { packetId = 0 } = useParams('RedpacketDetail') ?? {}
  // `Number` keeps the request numeric even if the route delivers the ID as text. Without route
  // parameters the ID is 0.
  const { load, retry } = useFreshLoad(String(packetId), () => Rp.detail(Number(packetId)))

  function content() {
    switch (load.status) {
      case 'loading':
        return <Spinner style={{ paddingTop: 60 }} />
      case 'failed': {
        // A retry would be refused again.
        const { error } = load
        // An error that has a text of its own is shown as a final state without a button. Others
        // get a retry.
        return rpErrKey(error) ? (
          <EmptyState icon="packet" text={rpErrText(error, t)} />
        ) : (
          <ErrorState onRetry={() => void retry()} />
        )
      }
      case 'ready': {
        // Missing claims count as an empty list. The summary is the list's header, so it still
        // appears above the empty text and scrolls along with the rows.
        const { packet, sender, claims = [] } = load.answer
        return (
          <FlatList
            data={claims}
            keyExtractor={({ userId }) => String(userId)}
            ListHeaderComponent={<Summary packet={packet} sender={sender?.name} />}
            ListEmptyComponent={<Text style={S.emptyText}>{t('还没有人领取')}</Text>}
            renderItem={({ item }) => <Claim claim={item} token={packet.token} />}
            contentContainerStyle={{ padding: 16, paddingBottom: 40 }}
          />
        )
      }
    }
  }

  return <Screen title={t('红包详情')}>{content()}</Screen>
}

/**
 * The head of the list: sender, blessing, total, progress and the user's own share. The share link
 * appears only if the packet belongs to the user, is still active and requires joining a group; if
 * one of these fails, the block is left out.
 */
function Summary({ packet, sender }: { packet: Redpacket; sender?: string }) {
  const t = useT()
  const { token, mode, grabbedCount, shareCount, refundedAmount, mine } = packet
  const symbol = token?.symbol ?? ''
  // Base units need the decimals to make sense: '1500000' with 6 decimals stands for 1.5. A
  // missing token leaves the symbol empty.
  const amount = (units: string) => `${fmtRpUnits(units, token?.decimals, symbol)} ${symbol}`
  // Starts with two parts, for example the mode and "3/10" for three of ten shares taken. A refund
  // adds a third, and the parts are joined by dots below.
  const progress = [t(modeText(mode)), `${t('已领')} ${grabbedCount}/${shareCount}`]
  // Compared in base units rather than as formatted text, so even the smallest refund is listed
  // and a zero refund adds nothing.
  if (baseUnits(refundedAmount) > 0n) {
    progress.push(fmtT(t('已退回 {a}'), { a: amount(refundedAmount ?? '') }))
  }

  // Users outside the group can't see the card, so offer the link.
  const isInviting =
    packet.isMine &&
    packet.status === 'active' &&
    packet.requirements?.some(({ type }) => type === 'join_group')

  return (
    <View style={styles.summary}>
      <Text style={styles.sender}>{sender || t('红包')}</Text>
      {!!packet.blessing && <Text style={styles.blessing}>{packet.blessing}</Text>}
      <OneLine fit={0.5} style={styles.total}>
        {fmtRpUnits(packet.totalAmount, token?.decimals, symbol)}
        <Text style={styles.symbol}>{` ${symbol}`}</Text>
      </OneLine>
      <Text style={S.hint}>{progress.join(' · ')}</Text>
      {mine && <Text style={styles.mine}>{fmtT(t('我抢到 {a}'), { a: amount(mine.amount) })}</Text>}
      {isInviting && (
        <View style={{ alignSelf: 'stretch', marginTop: 10 }}>
          <Text style={S.label}>{t('分享链接')}</Text>
          <LinkBox url={`${webHost}/rp/${packet.code}`} testID="redpacket-link" />
        </View>
      )}
    </View>
  )
}

/**
 * The claim supplies the person, the time and the amount; the decimals and symbol come from the
 * packet's token, which the parent passes to each row.
 */
function Claim({ claim, token }: { claim: RedpacketClaimant; token?: Redpacket['token'] }) {
  const t = useT()
  const symbol = token?.symbol ?? ''
  return (
    <ItemRow
      face={<PersonAvatar person={claim} />}
      title={claim.name || t('用户')}
      about={clockTime(claim.at)}
      style={ruled}
    >
      <View style={styles.share}>
        <OneLine fit={0.5} style={S.name}>
          {`${fmtRpUnits(claim.amount, token?.decimals, symbol)} ${symbol}`}
        </OneLine>
        {claim.best && <Text style={styles.best}>{t('手气最佳')}</Text>}
      </View>
    </ItemRow>
  )
}

/**
 * The width limits keep long amounts within bounds: the total may fill the header, while a share
 * takes at most 55% of its row and leaves the rest to name and time.
 */
const styles = StyleSheet.create({
  summary: { alignItems: 'center', gap: 6, paddingTop: 8, paddingBottom: 20 },
  sender: { fontFamily: ff.bodySemi, fontSize: 16, color: color.text },
  blessing: { fontSize: 14, lineHeight: 20, color: color.muted, textAlign: 'center' },
  total: { fontFamily: ff.display, fontSize: 38, color: RP.red, maxWidth: '100%' },
  symbol: { fontFamily: ff.bold, fontSize: 16, color: RP.red },
  mine: { fontFamily: ff.bodySemi, fontSize: 14, color: color.text },
  share: { maxWidth: '55%', alignItems: 'flex-end', gap: 3, marginStart: 12 },
  best: { fontFamily: ff.bodySemi, fontSize: 12, color: RP.red },
})
