/*
 * Shows a button that asks the service about the entered Telegram groups, and the outcome below
 * it. One `check` state drives the display: `run` sets it to running, then to failed with a reason
 * or to done with the results. Until there are results, a hint names the bot that has to be added.
 */
import { useState } from 'react'
import { Hongbao } from '../../api/account'
import { fmtT, useT } from '../../i18n/i18n'
import { telegramBot } from '../../platform/settings'
import { ErrorText } from '../../ui/ErrorText'
import { humanError, localizeMsg } from '../../ui/humanError'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { listEntries } from './draft'
import { creationRefusal } from './refusals'

/**
 * A reason exists only for a failed check and results only for a finished one, so an old error
 * can't stay beside new results.
 */
type Check =
  | { status: 'none' }
  | { status: 'running' }
  | { status: 'failed'; reason: string }
  | { status: 'done'; results: { group: string; inGroup: boolean }[] }

/** Checks whether the service's bot is in the Telegram groups that users have to join. */
export function BotCheck({ groups }: { groups: string }) {
  const t = useT()
  const [check, setCheck] = useState<Check>({ status: 'none' })

  async function run() {
    const names = listEntries(groups)
    // Without an entry there is nothing to ask, so no request is sent.
    if (!names.length) return setCheck({ status: 'failed', reason: t('请先填写 Telegram 群') })
    setCheck({ status: 'running' })
    try {
      const response = await Hongbao.tgCheck(names)
      // The service can refuse with a normal response whose `ok` is false. Only what throws
      // reaches the `catch`, and the two need different functions to become readable text.
      if (!response.ok) {
        return setCheck({ status: 'failed', reason: localizeMsg(creationRefusal(response)) })
      }
      // A response without results counts as done with an empty list, which draws no rows.
      return setCheck({ status: 'done', results: response.results ?? [] })
    } catch (error) {
      return setCheck({ status: 'failed', reason: humanError(error) })
    }
  }

  return (
    <>
      <GradientButton
        tone="quiet"
        label={t('验证机器人是否在群')}
        loading={check.status === 'running'}
        onPress={() => void run()}
      />
      <ErrorText text={check.status === 'failed' && check.reason} style={{ fontSize: 12 }} />
      {check.status === 'done' ? (
        check.results.map(({ group, inGroup }) => (
          <Text key={group} style={[{ fontSize: 12 }, inGroup ? S.green : S.red]}>
            {`${inGroup ? '✓' : '✗'} ${group} — ${t(
              inGroup ? '机器人已在群' : '机器人不在群,请先拉入并设管理员',
            )}`}
          </Text>
        ))
      ) : (
        <Text style={S.small}>
          {fmtT(t('需先把 @{bot} 拉进群(建议设为管理员)'), { bot: telegramBot })}
        </Text>
      )}
    </>
  )
}
