/*
 * Lays out the inputs for a new live room on top of state held by `useRoomForm`. Inputs read their
 * value from `form` and report an edit through `set`, passing just the changed field. The join
 * mode and the schedule switch decide which inputs appear. The button calls `submit`, where the
 * hook validates the form and then either saves a schedule or opens the room, so the limits set
 * here are a convenience for typing and don't replace those checks.
 */
import { useNavigation } from '@react-navigation/native'
import { ScrollView, StyleSheet, View } from 'react-native'
import { NameCard } from '../../account/NameCard'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { autoGrow } from '../../platform/autoGrow'
import { CheckRow } from '../../ui/CheckRow'
import { Field } from '../../ui/Field'
import { Screen } from '../../ui/headers'
import { Text } from '../../ui/Text'
import { besideKeyboard, TextInput } from '../../ui/TextInput'
import { color, S } from '../../ui/theme'
import { UgcConsentGate } from '../../ui/UgcConsentGate'
import { GradientButton } from '../../ui/walletKit'
import { fieldText, ModeChoice } from '../settings/ModeChoice'
import { GroupField } from './GroupField'
import { TimeField } from './TimeField'
import { useRoomForm } from './useRoomForm'

/**
 * Shared by the input's `maxLength` and the counter below it, which must agree for the counter to
 * turn red exactly when typing stops.
 */
const TITLE_MAX = 80

/** The form for a new room, which opens now or is scheduled. */
export function CreateRoom() {
  const params = useParams('CreateRoom')
  const t = useT()
  const { goBack } = useNavigation()
  // The group can be preselected by the route. `Number` turns a missing parameter into NaN, and
  // `||` turns both NaN and 0 into null, which stands for no group: '42' gives 42, undefined gives
  // null.
  const { form, set, busy, submit } = useRoomForm(Number(params?.groupId) || null)
  const { title, joinMode, isScheduled } = form
  // Posting to the feed is possible for public rooms alone. The checkbox shows `form.autoPost &&
  // isPublic`, so it looks unticked for the other modes while the stored choice survives, and it
  // returns when the user switches back to public. `submit` applies the same condition again
  // before sending.
  const isPublic = joinMode === 'public'
  // Counts the untrimmed text, as `maxLength` does. `submit` trims later, so a title of 80
  // characters with two trailing spaces is sent with 78.
  const isFull = title.length >= TITLE_MAX

  // Hiding an input doesn't clear its value. A password typed before switching to public stays in
  // `form.pass`, and `submit` leaves it out because the mode is no longer 'password'. In the same
  // way, the announcement, group and feed post disappear for a scheduled room, and the schedule
  // request doesn't include them. An input added here under a condition needs the matching
  // condition in `submit`. The button stands outside the ScrollView, so it stays in view while the
  // form scrolls. Declining the consent gate leaves the screen.
  return (
    <Screen title={t('开始直播')}>
      <ScrollView {...besideKeyboard} contentContainerStyle={styles.form}>
        <NameCard style={{ margin: 0 }} />
        <View style={S.fields}>
          <View>
            <Field
              label={t('直播标题')}
              testID="room-title"
              placeholder={t('例如:今晚聊聊本轮行情')}
              maxLength={TITLE_MAX}
              value={title}
              onChangeText={(text) => set({ title: text })}
            />
            <Text style={[styles.count, isFull && { color: color.redInk }]}>
              {`${title.length}/${TITLE_MAX}`}
            </Text>
          </View>
          <Field
            multiline
            label={t('简介(选填)')}
            placeholder={t('介绍一下这场直播的主题')}
            maxLength={300}
            value={form.intro}
            onChangeText={(intro) => set({ intro })}
            style={[styles.lines, autoGrow]}
          />
          {!isScheduled && (
            <Field
              label={t('公告(选填)')}
              placeholder={t('进房置顶提示')}
              maxLength={500}
              value={form.announcement}
              onChangeText={(announcement) => set({ announcement })}
            />
          )}
        </View>
        <View style={S.fields}>
          <ModeChoice
            label="发言模式"
            modes={[
              { mode: 'approval', label: '举手审批' },
              { mode: 'free', label: '自由上麦' },
              { mode: 'listen_only', label: '纯听电台' },
            ]}
            value={form.micMode}
            onChange={(micMode) => set({ micMode })}
          />
          <ModeChoice
            label="谁能进"
            modes={[
              { mode: 'public', label: '公开' },
              { mode: 'private', label: '私密' },
              { mode: 'password', label: '口令' },
            ]}
            value={joinMode}
            onChange={(mode) => set({ joinMode: mode })}
            hint={joinMode === 'private' && '私密房不在大厅展示,仅凭房号/链接进入。'}
          />
          {joinMode === 'password' && (
            <TextInput
              testID="new-room-pass"
              aria-label={t('设置进房口令')}
              placeholder={t('设置进房口令')}
              verbatim
              maxLength={32}
              value={form.pass}
              onChangeText={(pass) => set({ pass })}
              style={S.input}
            />
          )}
        </View>
        <View style={S.fields}>
          {!isScheduled && (
            <>
              <GroupField groupId={form.groupId} onChange={(groupId) => set({ groupId })} />
              <CheckRow
                label={t('同步发一条动态')}
                on={form.autoPost && isPublic}
                disabled={!isPublic}
                onToggle={(autoPost) => set({ autoPost })}
                hint={t(
                  isPublic ? '关注你的人会在动态里看到你正在直播。' : '私密和口令房不会发动态。',
                )}
              />
            </>
          )}
          <CheckRow
            label={t('预约开播(稍后再播)')}
            on={isScheduled}
            onToggle={(isScheduled) => set({ isScheduled })}
          />
          {isScheduled && (
            <TimeField time={form.scheduledAt} onChange={(scheduledAt) => set({ scheduledAt })} />
          )}
        </View>
        <Text style={fieldText.hint}>{t('开播后你是房主,最多 8 个麦位。')}</Text>
      </ScrollView>
      <View style={styles.foot}>
        {!isScheduled && (
          <Text style={[fieldText.hint, { textAlign: 'center' }]}>
            {t('上麦后你的说话声会被直播间内其他人听到。请遵守社区公约、文明发言。')}
          </Text>
        )}
        <GradientButton
          label={t(isScheduled ? '确认预约' : '立即开播')}
          loading={busy}
          onPress={submit}
        />
      </View>
      <UgcConsentGate onDecline={goBack} />
    </Screen>
  )
}

const styles = StyleSheet.create({
  form: { gap: 12, padding: 16, paddingBottom: 28 },
  count: { marginTop: 4, fontSize: 12, color: color.muted, textAlign: 'right' },
  lines: { minHeight: 76, textAlignVertical: 'top' },
  foot: { gap: 8, paddingHorizontal: 16, paddingTop: 10, paddingBottom: 12 },
})
