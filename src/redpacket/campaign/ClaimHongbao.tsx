/*
 * Loads one campaign by its code and shows it differently to its creator, to a visitor who can
 * still claim and to a visitor who already has a share. The content under the header comes from
 * the campaign that useCampaign loads. The cards for the creator and for claiming get its load
 * function as reload, so their actions change the screen by fetching again, not by editing state
 * here. Both cards also report problems into one error text at the bottom. The visitor's share,
 * campaign.mine, picks the follow-up: waiting for a wallet, returned to the sender, or an address
 * that gets the money.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { NameCard } from '../../account/NameCard'
import { useSession } from '../../account/session'
import type { HongbaoCampaign } from '../../api/account'
import { formatDateTime, readTime } from '../../format/times'
import { fmtT, useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { EmptyState, ErrorState } from '../../ui/EmptyState'
import { ErrorText } from '../../ui/ErrorText'
import { HeaderAction, Screen } from '../../ui/headers'
import { Spinner } from '../../ui/ScreenFrame'
import { OneLine, Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { color, ff, S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { RP } from '../packets/looks'
import { usePayee } from '../usePayee'
import { ClaimCards } from './ClaimCards'
import { CreatorCard } from './CreatorCard'
import { hasEnded, modeLabel, visitorLabel } from './state'
import { useCampaign } from './useCampaign'

/** The screen behind a campaign's link. */
export function ClaimHongbao() {
  const t = useT()
  const { navigate } = useNavigation()
  // Without route params the code is empty, the visitor's view applies and pendingFundTx stays
  // undefined.
  const { code = '', justCreated = false, pendingFundTx } = useParams('ClaimHongbao') ?? {}
  const { loaded, load } = useCampaign(code)
  const [error, setError] = useState('')
  // Null while loading, for a missing campaign and after a failure, so the parts below need to
  // test just this one value.
  const campaign = loaded.status === 'shown' ? loaded.campaign : null
  // justCreated counts too, so the creator's title and header link appear before the campaign has
  // loaded. The cards below still wait for campaign itself.
  const isCreator = justCreated || Boolean(campaign?.isMine)
  // False while campaign is null, because the status is then undefined. An active campaign isn't
  // claimable for its creator or for a user who has a share, so ClaimCards disappears once a
  // reload brings mine.
  const isClaimable = campaign?.status === 'active' && !campaign.isMine && !campaign.mine

  // PaidTo depends on the address and not on the status. A failed payout with an address therefore
  // still names its wallet, while a failed share whose address is null gets the text about the
  // return to the sender.
  return (
    <Screen
      title={t(isCreator ? '红包' : '抢红包')}
      right={
        isCreator && (
          <HeaderAction label={t('我的红包', '发出的')} onPress={() => navigate('HongbaoMine')} />
        )
      }
    >
      {loaded.status === 'loading' && <Spinner />}
      <ScrollView {...besideKeyboard} contentContainerStyle={{ padding: 16, paddingBottom: 40 }}>
        {loaded.status === 'missing' && <EmptyState icon="packet" text={t('红包不存在或已失效')} />}
        {loaded.status === 'failed' && <ErrorState onRetry={() => void load()} />}
        {campaign && <Summary campaign={campaign} />}
        {campaign && isCreator && (
          <CreatorCard
            campaign={campaign}
            justCreated={justCreated}
            pendingFundTx={pendingFundTx}
            onError={setError}
            reload={load}
          />
        )}
        {/* Visitors of the link see the creator's name. */}
        {campaign && isCreator && !hasEnded(campaign) && (
          <NameCard style={{ margin: 0, marginBottom: 12 }} />
        )}
        {campaign && isClaimable && (
          <ClaimCards campaign={campaign} onError={setError} reload={load} />
        )}
        {campaign?.mine?.status === 'awaiting_wallet' && (
          <AwaitingWallet isNew={campaign.mine.isWalletNew} endsAt={campaign.endsAt} />
        )}
        {/* With an address, the payout failed, and only the service knows where the money is. */}
        {campaign?.mine?.status === 'failed' && campaign.mine.address === null && (
          <Text style={S.emptyText}>{t('这份红包已退回给发送者')}</Text>
        )}
        {campaign?.mine?.address && <PaidTo {...campaign.mine} address={campaign.mine.address} />}
        {/* If the response was lost, the claim may have worked. */}
        <ErrorText text={!campaign?.mine && error} style={[S.emptyText, { marginTop: 12 }]} />
      </ScrollView>
    </Screen>
  )
}

/**
 * Shows the figures of the packet. Without a share the big line is the total. With one, it is the
 * user's own amount and the total moves to a smaller line: for a total of 20 and a share of 3.5,
 * the card shows 3.5 large and 20 below it.
 */
function Summary({ campaign }: { campaign: HongbaoCampaign }) {
  const t = useT()
  // Missing texts become empty here and missing counts become 0 below, so an incomplete campaign
  // still renders, with 0/0 shares claimed for example.
  const { mode, token = '', totalAmount = '', slots, claimedSlots, claimedAmount } = campaign
  // A failed share is treated as no share, because the card would otherwise tell the user that
  // they got an amount that wasn't paid to them.
  const share = campaign.mine?.status === 'failed' ? undefined : campaign.mine
  return (
    <View style={[S.card, styles.packet]}>
      {!!campaign.from && !campaign.isMine && (
        <OneLine style={styles.from}>{fmtT(t('{n}的红包'), { n: campaign.from })}</OneLine>
      )}
      <Text style={styles.line} testID="campaign-status">
        {`${t(modeLabel(mode))} · ${t(visitorLabel(campaign))}`}
      </Text>
      <OneLine adjustsFontSizeToFit style={styles.amount}>
        {share
          ? fmtT(t('你抢到 {amount} {token}'), { amount: share.amount ?? '', token })
          : `${totalAmount} ${token}`}
      </OneLine>
      {share && <Text style={styles.line}>{`${t('总金额')} ${totalAmount} ${token}`}</Text>}
      <Text style={styles.line}>
        {fmtT(t('已领 {n}/{total} · {amount} {token}'), {
          n: claimedSlots ?? 0,
          total: slots ?? 0,
          amount: claimedAmount ?? 0,
          token,
        })}
      </Text>
      {campaign.status === 'active' && !!campaign.endsAt && (
        <Text style={styles.line}>
          {fmtT(t('{time} 截止'), { time: formatDateTime(new Date(readTime(campaign.endsAt))) })}
        </Text>
      )}
    </View>
  )
}

/** Shows the wallet that receives the share, with a link to it after the payout. */
function PaidTo({ address, status }: { address: string; status?: string }) {
  const t = useT()
  // The name goes on the line and open goes to the button. Any status other than 'confirmed', an
  // undefined one included, leaves the button out.
  const { name, open } = usePayee(address)
  return (
    <View style={{ gap: 12 }}>
      <OneLine style={styles.payee} testID="campaign-payee">
        {`${t('收款钱包')} · ${name}`}
      </OneLine>
      {status === 'confirmed' && <GradientButton label={t('查看钱包')} onPress={open} />}
    </View>
  )
}

/**
 * Covers the two reasons why a claimed share still waits. With isNew the wallet exists but has to
 * be 24 hours old, so the user can do nothing, and neither a deadline nor a button appears.
 * Otherwise, also when isNew is undefined, the user has to create a wallet and gets the button,
 * plus the deadline if endsAt is known.
 */
function AwaitingWallet({ isNew, endsAt }: { isNew?: boolean; endsAt?: string }) {
  const t = useT()
  const openOnboarding = useSession((session) => session.openOnboarding)
  return (
    <View style={[S.card, { gap: 10 }]}>
      <Text style={S.heading}>{t('已为你锁定红包')}</Text>
      <Text style={styles.muted}>
        {t(
          isNew
            ? '新添加的钱包要满 24 小时才能收款,以防有人盗用你的账户。到时会自动到账。'
            : '创建钱包后将自动到账,无需额外操作',
        )}
      </Text>
      {!isNew && !!endsAt && (
        <Text style={styles.muted}>
          {fmtT(t('请在 {time} 前创建,否则这份红包会退回给发送者'), {
            time: formatDateTime(new Date(readTime(endsAt))),
          })}
        </Text>
      )}
      {!isNew && <GradientButton label={t('创建钱包')} onPress={() => openOnboarding('create')} />}
    </View>
  )
}

/**
 * from, line and amount are for text on the red packet card. muted and payee are used outside of
 * it, on the normal background colors.
 */
const styles = StyleSheet.create({
  packet: { alignItems: 'center', gap: 8, paddingVertical: 28, backgroundColor: RP.red },
  from: { fontFamily: ff.bodySemi, fontSize: 16, color: '#fff' },
  line: { fontSize: 14, lineHeight: 20, color: '#fff', textAlign: 'center' },
  amount: { fontFamily: ff.display, fontSize: 34, color: RP.gold },
  muted: { fontSize: 13, lineHeight: 20, color: color.muted },
  payee: { fontSize: 14, color: color.text, textAlign: 'center' },
})
