/*
 * Shows a card for each condition that the campaign sets, and below them the button to claim. The
 * cards and the button share `campaign`, `onError` and `reload`, which the parent supplies.
 * Nothing of the campaign is stored here, so progress appears once the parent passes a new one.
 */
import { View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { Hongbao } from '../../api/account'
import { fmtT, useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { shareText } from '../../platform/links'
import { humanError, localizeMsg } from '../../ui/humanError'
import { useBusy } from '../../ui/useBusy'
import { GradientButton } from '../../ui/walletKit'
import { FollowCard } from './FollowCard'
import { GateCard, type GateProps, GateText } from './GateCard'
import { LinkBox } from './LinkBox'
import { claimRefusal } from './refusals'
import { meetsGates } from './state'
import { TelegramCard } from './TelegramCard'

/** The conditions of an open campaign, and the button to claim. */
export function ClaimCards({ campaign, onError, reload }: GateProps) {
  const t = useT()
  const { busy, run } = useBusy()
  const isVisitor = useSession(({ user }) => !user)
  // Applies only if the campaign is limited to new users. It bars the card and changes the
  // button's label, since the user can't do anything to meet this condition.
  const isTooLate = campaign.newUsersOnly && campaign.notNewUser

  // Clears the last error, claims, and then reloads, also after a refusal, because the campaign on
  // the screen may be out of date by then. A refusal comes as a response with `ok` false, while
  // whatever throws, the reload included, ends in the `catch`.
  async function claim() {
    onError('')
    try {
      // Read when the button is pressed, not while rendering, so it is the wallet of that moment.
      // Without one, the claim is sent with no wallet ID.
      const { wallet } = useSession.getState()
      const response = await Hongbao.claim(campaign.code, wallet?.id)
      if (!response.ok) onError(localizeMsg(claimRefusal(response)))
      await reload()
      // The claim has succeeded but waits for a wallet, so the user is asked to create one. Comes
      // after the reload, so that the screen below the dialog is already up to date.
      if (response.ok && response.status === 'awaiting_wallet' && !wallet) offerWallet()
    } catch (error) {
      onError(humanError(error))
    }
  }

  const offerWallet = () =>
    Alert.alert(t('已为你锁定红包'), t('创建钱包后将自动到账,无需额外操作'), [
      { text: t('知道了'), style: 'cancel' },
      {
        text: t('创建钱包'),
        // Reads the session again, because the user may answer the dialog much later.
        onPress: () => useSession.getState().openOnboarding('create'),
      },
    ])

  // The same props for each card, so that errors and reloads from a card take the same way as
  // those of the button.
  const gate = { campaign, onError, reload }
  return (
    <View>
      {campaign.newUsersOnly && (
        <GateCard title="仅限新用户" isBarred={isTooLate}>
          <GateText>
            {t(isTooLate ? '你已领过其它红包,不符合资格' : '本红包仅向首次领取的新用户开放')}
          </GateText>
        </GateCard>
      )}
      {campaign.needTg && <TelegramCard {...gate} />}
      {campaign.needTwitter && <FollowCard {...gate} />}
      {campaign.requireInvite && <InviteCard {...gate} />}
      <GradientButton
        label={t(isTooLate ? '不符合领取资格' : '抢红包')}
        // Enabled while signed out, because the conditions can be met only after signing in.
        disabled={!isVisitor && !meetsGates(campaign)}
        loading={busy}
        onPress={() => requireLogin() && void run(claim)}
      />
    </View>
  )
}

/**
 * Shows how many new users have been invited. The link and the buttons disappear once the
 * condition is met, or if the campaign has no link. Progress isn't polled here: the second button
 * reloads the campaign.
 */
function InviteCard({ campaign, reload }: GateProps) {
  const t = useT()
  // Missing numbers read as 0 of 1. The counts are only displayed: `inviteDone` alone decides
  // whether the condition is met.
  const { inviteProgress = 0, inviteMin = 1, inviteDone, inviteShareUrl } = campaign
  return (
    <GateCard title="邀请新用户" isMet={inviteDone}>
      <GateText>{fmtT(t('已邀请 {n}/{total}'), { n: inviteProgress, total: inviteMin })}</GateText>
      {!inviteDone && !!inviteShareUrl && (
        <>
          <LinkBox url={inviteShareUrl} />
          <GradientButton
            tone="quiet"
            label={t('分享邀请链接')}
            // Without a share sheet, the user can copy the link.
            onPress={() => void shareText(inviteShareUrl).catch(() => {})}
          />
          <GradientButton tone="quiet" label={t('刷新进度')} onPress={() => void reload()} />
        </>
      )}
    </GateCard>
  )
}
