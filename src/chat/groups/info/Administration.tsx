/*
 * Lets the owner and admins change a group's tickers, entry points, AI robot and message
 * retention. The values shown come from `detail`, so a switch or row changes when the parent
 * passes a new one. Switches send a single field through `patch`, texts are left to the parent
 * through `onEdit`, and retention goes through `change` with a request of its own. The open
 * retention card is the sole state kept here.
 */
import { useState } from 'react'
import { type GroupDetail, Im } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { Row, Rows, SwitchRow } from '../../../ui/rows'
import { RETENTIONS, retentionText } from '../../store/groupRecords'
import { ChoiceCard } from '../ChoiceCard'
import type { TextField } from './groupTexts'
import { Tickers } from './Tickers'
import type { useGroupSettings } from './useGroupSettings'

/**
 * Derived from the hook's return type, so a changed signature there shows up here as a type error
 * instead of drifting apart.
 */
type Settings = Pick<ReturnType<typeof useGroupSettings>, 'patch' | 'change'>

type Props = Settings & {
  convId: number
  detail: GroupDetail
  onEdit: (field: TextField) => void
}

/** The settings for the owner and admins. */
export function Administration({ convId, detail, patch, change, onEdit }: Props) {
  const t = useT()
  const { sceneDapp, aiEnabled, retentionSec } = detail
  const [choosesRetention, setChoosesRetention] = useState(false)

  // Closes the card before the request starts. `change` gets the new value along with the function
  // that sends it, and both must carry the same seconds.
  function keepFor(seconds: number) {
    setChoosesRetention(false)
    void change({ retentionSec: seconds }, () => Im.setRetention(convId, { retentionSec: seconds }))
  }

  // The other robot settings are hidden while the robot is off, but hiding them sends nothing, so
  // their values aren't touched. For the DApp row an empty name falls through to the URL, and an
  // empty URL to the prompt.
  return (
    <>
      <Tickers tickers={detail.tickers ?? []} patch={patch} />
      <Rows title={t('群场景位')}>
        <SwitchRow
          title={t('闪兑入口')}
          value={detail.sceneSwap}
          onChange={(sceneSwap) => void patch({ sceneSwap })}
        />
        <Row
          title={t('DApp 入口')}
          value={sceneDapp?.name || sceneDapp?.url || t('点击设置')}
          onPress={() => onEdit('dappUrl')}
        />
      </Rows>
      <Rows title={t('AI 机器人')}>
        <SwitchRow
          title={t('启用 AI 机器人')}
          value={aiEnabled}
          onChange={(enabled) => void patch({ aiEnabled: enabled })}
        />
        {aiEnabled && (
          <>
            <Row
              title={t('入群欢迎语')}
              value={detail.aiWelcome || t('点击设置,可用 {name} 代指新成员')}
              onPress={() => onEdit('aiWelcome')}
            />
            <SwitchRow
              title={t('AI 问答')}
              note={t('成员发「@AI 问题」时机器人自动回答')}
              value={detail.aiQa}
              onChange={(aiQa) => void patch({ aiQa })}
            />
            <SwitchRow
              title={t('AI 内容审核')}
              note={t('自动识别并撤回违规消息')}
              value={detail.aiModerate}
              onChange={(aiModerate) => void patch({ aiModerate })}
            />
          </>
        )}
      </Rows>
      <Rows>
        <Row
          title={t('消息保留周期')}
          value={retentionText(t, retentionSec)}
          onPress={() => setChoosesRetention(true)}
        />
      </Rows>
      {choosesRetention && (
        <ChoiceCard
          title={t('消息保留周期')}
          message={t('超过时长的消息会自动清除')}
          choices={RETENTIONS.map(({ seconds, label }) => ({
            label: t(label),
            // Choosing the period that is already set sends the request as well, since nothing
            // compares the two.
            onPress: () => keepFor(seconds),
          }))}
          onClose={() => setChoosesRetention(false)}
        />
      )}
    </>
  )
}
