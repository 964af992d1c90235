/*
 * Leads a visitor through the check of their Telegram groups. verify gets a token from the
 * service, stores it and opens the bot with it. The stored token starts the effect, which asks for
 * the status until the check is done, has failed or runs out of tries. After a success, reload
 * fetches the campaign, and its tgVerified switches the card to the done state.
 */
import { useEffect, useState } from 'react'
import { requireLogin } from '../../account/requireLogin'
import { Hongbao } from '../../api/account'
import { fmtT, useT } from '../../i18n/i18n'
import { openUrl } from '../../platform/links'
import { repeatWhileVisible } from '../../platform/repeatWhileVisible'
import { telegramHost } from '../../platform/settings'
import { humanError, localizeMsg } from '../../ui/humanError'
import { GradientButton } from '../../ui/walletKit'
import { GateCard, type GateProps, GateText } from './GateCard'

const PAUSE_MS = 3000
/**
 * 41 checks have 40 pauses of 3 seconds between them, so polling gives up after about two minutes
 * plus the time of the requests.
 */
const MAX_CHECKS = 41

/** Telegram groups that the user has to join. The service checks that with its bot. */
export function TelegramCard({ campaign, onError, reload }: GateProps) {
  const t = useT()
  /** Token of the running check: null if there is none, empty while it starts. */
  const [token, setToken] = useState<string | null>(null)

  async function verify() {
    if (!requireLogin()) return
    onError('')
    // Turns on the button's spinner at once, while the effect doesn't poll yet.
    setToken('')
    try {
      const { ok, token, bot } = await Hongbao.tgStart(campaign.code)
      // Thrown so that a refusal takes the same way as a network error: the catch resets the token
      // and shows the text.
      if (!ok || !token) throw new Error('发起验证失败,请重试')
      setToken(token)
      openUrl(`${telegramHost}/${bot}?start=${token}`).catch(() => {}) // the check fails later
    } catch (error) {
      setToken(null)
      onError(humanError(error))
    }
  }

  // The returned function is the cleanup, so polling stops when the card goes away or the token
  // changes. onError and reload are dependencies too: if the parent passes a new function, polling
  // starts over with checks at 0.
  useEffect(() => {
    if (!token) return
    let checks = 0
    return repeatWhileVisible(async () => {
      checks += 1
      // A failed request becomes null and counts as a check without a result, so one lost
      // connection doesn't end the polling.
      const response = await Hongbao.tgStatus(token).catch(() => null)
      if (response?.status === 'done') await reload()
      else if (response?.status === 'failed') {
        onError(localizeMsg(response.message || '未通过群验证,请确认已加入群'))
      } else if (checks < MAX_CHECKS) return
      // Runs after a success, a failure or the last check, and ends the polling. The comparison
      // protects a newer token that was set while this request was under way.
      setToken((current) => (current === token ? null : current))
    }, PAUSE_MS)
  }, [token, onError, reload])

  // Join links and groups belong together by index. An empty link gets no button, and a group
  // without a name is shown by its position, starting at 1.
  return (
    <GateCard title="加入 Telegram 群" isMet={campaign.tgVerified}>
      {campaign.tgVerified ? (
        <GateText>{t('已验证')}</GateText>
      ) : (
        <>
          {campaign.tgJoinLinks?.map(
            (link, index) =>
              !!link && (
                <GradientButton
                  tone="quiet"
                  key={link}
                  label={fmtT(t('加入群 {n}'), {
                    n: nameOf(campaign.tgGroups?.[index]) ?? index + 1,
                  })}
                  // the user can search for the group's name
                  onPress={() => void openUrl(link).catch(() => {})}
                />
              ),
          )}
          <GradientButton
            tone="quiet"
            label={t('验证入群')}
            loading={token !== null}
            onPress={() => void verify()}
          />
        </>
      )}
    </GateCard>
  )
}

/** Groups with only an invitation link have no name. */
const nameOf = (group = '') => /^@?(\w+)$/.exec(group)?.[1]
