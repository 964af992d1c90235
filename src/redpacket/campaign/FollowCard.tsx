/*
 * Lets a visitor open the X accounts of a campaign and then asks the service to verify the follow
 * for the name that the visitor typed. The result isn't kept here: after a success, reload fetches
 * the campaign, and its xVerified switches the card to the done state. Refusals and exceptions
 * become text for the parent's onError.
 */
import { useState } from 'react'
import { requireLogin } from '../../account/requireLogin'
import { Hongbao } from '../../api/account'
import { fmtT, useT } from '../../i18n/i18n'
import { openUrl } from '../../platform/links'
import { xHost } from '../../platform/settings'
import { humanError, localizeMsg } from '../../ui/humanError'
import { TextInput } from '../../ui/TextInput'
import { S } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { GradientButton } from '../../ui/walletKit'
import { GateCard, type GateProps, GateText } from './GateCard'
import { followRefusal } from './refusals'

/** X accounts that the user has to follow. */
export function FollowCard({ campaign, onError, reload }: GateProps) {
  const t = useT()
  const [typed, setTyped] = useState('')
  const { busy, run } = useBusy()

  async function verify() {
    if (!requireLogin()) return
    const handle = typed.trim().replace(/^@+/, '')
    if (!/^\w{1,15}$/.test(handle)) return onError(t('请输入正确的 X 用户名'))
    onError('')
    try {
      const response = await Hongbao.verifyTwitter(campaign.code, handle)
      if (response.ok) await reload()
      else onError(localizeMsg(followRefusal(response)))
    } catch (error) {
      onError(humanError(error))
    }
  }

  // xLinks and xTargets belong together by index. An account without a link of its own gets one
  // built from its name.
  return (
    <GateCard title="关注 X 账号" isMet={campaign.xVerified}>
      {campaign.xVerified ? (
        <GateText>{t('已验证')}</GateText>
      ) : (
        <>
          {campaign.xTargets?.map((account, index) => (
            <GradientButton
              tone="quiet"
              key={account}
              label={fmtT(t('去关注 @{name}'), { name: account })}
              onPress={() =>
                // If the link can't be opened, the user can search for the name.
                void openUrl(campaign.xLinks?.[index] || `${xHost}/${account}`).catch(() => {})
              }
            />
          ))}
          <TextInput
            style={S.input}
            value={typed}
            onChangeText={setTyped}
            verbatim
            placeholder={t('你的 X 用户名(不含 @)')}
            aria-label={t('你的 X 用户名(不含 @)')}
            testID="x-handle"
          />
          <GradientButton
            tone="quiet"
            label={t('验证关注')}
            loading={busy}
            onPress={() => void run(verify)}
          />
        </>
      )}
    </GateCard>
  )
}
