/*
 * Edits the part of the draft that says who may claim. It keeps no values itself: an input sends
 * its changed field through onChange, and the parent merges it and passes down the new draft with
 * new problems. Each condition has a switch, and its fields are on screen only while that is on.
 * Switching off changes just the flag, so the typed text is back when the user switches on again.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { CheckRow } from '../../ui/CheckRow'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { Field } from '../../ui/Field'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { S } from '../../ui/theme'
import { BotCheck } from './BotCheck'
import type { Draft, findProblems } from './draft'

type Props = {
  draft: Draft
  problems: ReturnType<typeof findProblems>
  /**
   * Gets just the changed fields, for example { needsGroups: true }, so the parent must merge them
   * and not replace the draft.
   */
  onChange: (changes: Partial<Draft>) => void
}

/** The form fields for the conditions of a campaign. */
export function GateFields({ draft, problems, onChange }: Props) {
  const t = useT()
  // Gives the message for a field, or an empty value that React doesn't render if the field has no
  // problem.
  const missing = (field: 'groups' | 'accounts' | 'invites') =>
    problems[field] && <Text style={S.small}>{t(problems[field].text)}</Text>
  // The number of invited users stays text in the draft and keeps digits only, so '2x' becomes
  // '2'. The last condition has no details, so its row is all it shows.
  return (
    <View style={S.card}>
      <Text style={S.label}>{t('领取条件')}</Text>
      <Text style={S.small}>{t('可多选,不选即无门槛')}</Text>

      <Gate
        label="加入 Telegram 群"
        on={draft.needsGroups}
        onToggle={(needsGroups) => onChange({ needsGroups })}
      >
        <TextInput
          style={S.input}
          multiline
          verbatim
          value={draft.groups}
          onChangeText={(groups) => onChange({ groups })}
          placeholder={t('群 @用户名 或邀请链接,多个用逗号分隔')}
          aria-label={t('加入 Telegram 群')}
          testID="campaign-groups"
        />
        {missing('groups')}
        {/* The key resets the check when the text changes. */}
        <BotCheck key={draft.groups} groups={draft.groups} />
      </Gate>

      <Gate
        label="关注 X 账号"
        on={draft.needsFollows}
        onToggle={(needsFollows) => onChange({ needsFollows })}
      >
        <TextInput
          style={S.input}
          multiline
          verbatim
          value={draft.accounts}
          onChangeText={(accounts) => onChange({ accounts })}
          placeholder={t('@账号,多个用逗号分隔')}
          aria-label={t('关注 X 账号')}
          testID="campaign-accounts"
        />
        {missing('accounts')}
      </Gate>

      <Gate
        label="邀请新用户"
        on={draft.needsInvites}
        onToggle={(needsInvites) => onChange({ needsInvites })}
      >
        <Field
          label={t('需邀请新用户数')}
          value={draft.inviteMin}
          onChangeText={(typed) => onChange({ inviteMin: typed.replace(/\D/g, '') })}
          keyboardType="number-pad"
          placeholder="1"
        />
        {missing('invites')}
        <ChoiceChips
          options={[
            { key: 'registered', label: t('完成注册即算') },
            { key: 'qualified', label: t('达标才算') },
          ]}
          chosen={draft.inviteMode}
          onChoose={(inviteMode) => onChange({ inviteMode })}
        />
      </Gate>

      <Gate
        label="仅限从未领过红包的新用户"
        on={draft.newUsersOnly}
        onToggle={(newUsersOnly) => onChange({ newUsersOnly })}
      />
    </View>
  )
}

/**
 * Belongs to the local Gate below and has nothing to do with the type of the same name that
 * GateCard exports.
 */
type GateProps = {
  label: string
  on: boolean
  onToggle: (on: boolean) => void
  children?: ReactNode
}

/**
 * Removes the fields from the tree while the condition is off. State that lives inside them, such
 * as a running BotCheck, is lost then, while the values in the draft stay.
 */
function Gate({ label, on, onToggle, children }: GateProps) {
  const t = useT()
  return (
    <>
      <CheckRow label={t(label)} on={on} onToggle={onToggle} style={{ paddingVertical: 12 }} />
      {on && !!children && <View style={styles.fields}>{children}</View>}
    </>
  )
}

const styles = StyleSheet.create({
  fields: { gap: 10, paddingBottom: 10 },
})
