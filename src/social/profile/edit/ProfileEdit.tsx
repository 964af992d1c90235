/*
 * Shows the editable profile, with the state and requests kept in `useProfileForm`. Each input
 * displays a value from `form` and reports its change through `enter`, so nothing is stored here
 * and nothing but a new picture goes to the server before saving. The picture is uploaded at once,
 * but becomes part of the profile with the save. After a successful save the opener is told and
 * the screen closes.
 */
import { useNavigation } from '@react-navigation/native'
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import type { SocialProfile } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import type { RouteParams } from '../../../navigation/routes'
import { useParams } from '../../../navigation/useParams'
import { ErrorText } from '../../../ui/ErrorText'
import { Field } from '../../../ui/Field'
import { HeaderAction, Screen } from '../../../ui/headers'
import { Icon } from '../../../ui/Icon'
import { leftToRight } from '../../../ui/leftToRight'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Rows, SwitchRow } from '../../../ui/rows'
import { Segmented } from '../../../ui/segments'
import { Heading, Text } from '../../../ui/Text'
import { TextInput } from '../../../ui/TextInput'
import { Touch } from '../../../ui/Touch'
import { color, disc, inRow, S } from '../../../ui/theme'
import { useProfileForm } from './useProfileForm'

/**
 * In these three tables the keys are the privacy values that are saved, and the texts are looked
 * up by `t`. A key can't be renamed like a label, while the order here is the order on screen.
 */
const DM = { all: '所有人', following: '关注后', friends: '加好友后', off: '不接收' }
const PNL = { pct: '仅百分比', amount: '显示金额', hidden: '隐藏' }
const HOLDINGS = { none: '不公开', who: '仅币种', amount: '含数量' }

/** The form for the public profile. */
export function ProfileEdit() {
  const params = useParams('ProfileEdit')
  // Opened without a profile there is nothing to edit, so the screen stays blank. `Form` is a
  // separate component so that its hooks run only once a profile is there.
  return params?.profile ? <Form {...params} /> : <View style={S.screen} />
}

/**
 * Connects the inputs to the hook. `task` is undefined while nothing runs, so `!!task` covers
 * saving and uploading alike.
 */
function Form({ profile, onSaved }: RouteParams['ProfileEdit']) {
  const t = useT()
  const { goBack } = useNavigation()
  const { form, isKnown, error, task, enter, enterHandle, changePicture, save } = useProfileForm(
    profile,
    (saved: SocialProfile) => {
      // The opener gets the saved profile before this screen goes away; `onSaved` is optional.
      onSaved?.(saved)
      goBack()
    },
  )
  const { privacy } = form
  // Saving waits for the upload, since the new picture's address enters the form only when that
  // ends. It also waits for `isKnown`, because a save sends untouched fields too, and those should
  // come from the loaded profile.
  const isUploading = task === 'uploading'

  // The avatar is drawn from `form`, so a new picture shows before it is saved. Likewise the
  // warning about public trades follows the unsaved choices: it appears as soon as holdings are
  // not 'none' or the address is switched on. Each `Choice` passes only its own privacy key, and
  // `enter` merges it with the others. `keyboardShouldPersistTaps` lets a tap on a control work at
  // once while the keyboard is open, instead of just closing it.
  return (
    <Screen
      title={t('编辑资料')}
      right={
        <HeaderAction
          label={t('保存')}
          busy={task === 'saving'}
          disabled={isUploading || !isKnown}
          onPress={() => void save()}
        />
      }
    >
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.form}>
        <Touch disabled={!!task} onPress={() => void changePicture()} style={styles.picture}>
          <View>
            <PersonAvatar person={{ ...form, userId: profile.userId }} size={80} />
            <View style={styles.badge}>
              {isUploading ? (
                <ActivityIndicator size="small" color={'#fff'} />
              ) : (
                <Icon name="edit" size={13} color={'#fff'} />
              )}
            </View>
          </View>
          <Text style={styles.link}>{t(isUploading ? '上传中…' : '更换头像')}</Text>
        </Touch>

        <ErrorText text={error} />

        <View style={S.fields}>
          <View>
            <Text style={S.label}>{t('用户名')}</Text>
            <View style={[S.input, styles.handle, leftToRight]}>
              <Text style={S.muted}>@</Text>
              <TextInput
                value={form.handle}
                onChangeText={enterHandle}
                placeholder="username"
                aria-label={t('用户名')}
                verbatim
                style={styles.handleField}
              />
            </View>
            <Text style={styles.hint}>
              {t('唯一用户名,别人可凭它找到你;小写字母 / 数字 / 下划线,3–32 位')}
            </Text>
          </View>
          <Field
            label={t('显示名')}
            value={form.displayName}
            onChangeText={(displayName) => enter({ displayName })}
            maxLength={40}
            placeholder={t('显示名')}
          />
          <Field
            label={t('简介')}
            multiline
            value={form.bio}
            onChangeText={(bio) => enter({ bio })}
            maxLength={160}
            placeholder={t('介绍一下你自己…')}
            style={styles.bio}
          />
        </View>

        <Heading style={[S.heading, { marginTop: 8 }]}>{t('隐私')}</Heading>
        <View style={S.fields}>
          <Choice
            label="私信权限"
            options={DM}
            value={privacy.dm}
            onChange={(dm) => enter({ privacy: { dm } })}
          />
          <Choice
            label="盈亏展示"
            options={PNL}
            value={privacy.pnl}
            onChange={(pnl) => enter({ privacy: { pnl } })}
          />
          <Choice
            label="持仓可见性"
            options={HOLDINGS}
            value={privacy.holdings}
            onChange={(holdings) => enter({ privacy: { holdings } })}
          />
          {(privacy.holdings !== 'none' || form.showAddress) && (
            <Text style={styles.publicHint}>
              {t('公开的成交能在链上查到,从而找到你的地址和全部资产。')}
            </Text>
          )}
        </View>
        <Rows>
          <SwitchRow
            title={t('公开链上地址')}
            value={form.showAddress}
            onChange={(showAddress) => enter({ showAddress })}
          />
        </Rows>
      </ScrollView>
    </Screen>
  )
}

/**
 * `Key` ties the parts together: value and callback accept only keys of the given table, so a
 * value from `DM` can't end up in the setting for `PNL`.
 */
type ChoiceProps<Key extends string> = {
  label: string
  options: Record<Key, string>
  value: Key
  onChange: (key: Key) => void
}

/**
 * A labelled row of options for one privacy setting. Callers pass untranslated texts for the label
 * and the options, and both are translated here.
 */
function Choice<Key extends string>({ label, options, value, onChange }: ChoiceProps<Key>) {
  const t = useT()
  // `Object.keys` is typed as plain strings, hence the cast. It returns the keys in the order in
  // which the table lists them.
  const keys = Object.keys(options) as Key[]
  return (
    <View>
      <Text style={S.label}>{t(label)}</Text>
      <Segmented
        value={value}
        onChange={onChange}
        options={keys.map((key) => ({ key, label: t(options[key]) }))}
      />
    </View>
  )
}

/**
 * The handle's box drops its vertical padding and the input takes it over, so the full height
 * reacts to taps. `minWidth: 0` lets the input shrink beside the "@". The fixed left alignment and
 * writing direction keep a handle readable in right-to-left languages.
 */
const styles = StyleSheet.create({
  form: { padding: 16, paddingBottom: 40, gap: 12 },
  picture: { alignItems: 'center', alignSelf: 'center', gap: 8 },
  badge: {
    ...disc(28),
    position: 'absolute',
    end: -2,
    bottom: -2,
    borderWidth: 2,
    borderColor: color.bg,
    backgroundColor: color.primaryH,
  },
  link: { fontSize: 14, fontWeight: '600', color: color.blueInk },
  handle: { ...inRow, gap: 2, paddingVertical: 0 },
  handleField: {
    flex: 1,
    minWidth: 0,
    paddingVertical: 12,
    fontSize: 15,
    color: color.text,
    textAlign: 'left',
    writingDirection: 'ltr',
  },
  hint: { marginTop: 6, fontSize: 12, lineHeight: 17, color: color.muted },
  publicHint: { fontSize: 12, lineHeight: 17, color: color.muted },
  bio: { minHeight: 88, textAlignVertical: 'top' },
})
