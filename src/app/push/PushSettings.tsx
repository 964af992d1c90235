/*
 * Lets the user choose which kinds of push notification to receive, and warns if the system blocks
 * them all. Two independent sources feed the screen: the phone's permission, read again on focus
 * and on return to the app, and the account's preferences, loaded once there is a user. A switch
 * changes the loaded preferences at once, saves its own category and turns back if the save fails.
 */
import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useState } from 'react'
import { AppState, ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { Pref } from '../../api/account'
import { useT } from '../../i18n/i18n'
import { openAppSettings } from '../../platform/links'
import { push } from '../../platform/push'
import type { PushPermission } from '../../platform/push.types'
import { LoadState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { Icon } from '../../ui/Icon'
import { Row, Rows, SwitchRow } from '../../ui/rows'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow, S } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { useLoad } from '../../ui/useLoad'

/**
 * Each key is the name under which the preference is loaded and saved, and also ends the row's
 * testID. The texts are translated at rendering, so the list can stay outside the component.
 */
const categories = [
  { key: 'chat', title: '聊天消息', about: '私聊和群聊的新消息、@我' },
  { key: 'contacts', title: '好友与群', about: '好友申请、通过好友、入群申请' },
  { key: 'live', title: '直播', about: '关注的人开播、预约的直播开始' },
  { key: 'social', title: '社交互动', about: '关注、点赞、评论、转发' },
  { key: 'feed', title: '动态与聪明钱', about: '官方动态、聪明钱信号、关注的人交易提醒' },
  { key: 'market', title: '行情提醒', about: '你设置的价格预警' },
] as const

type Category = (typeof categories)[number]

/** The notification permission, updated when the user returns from the system settings. */
function usePushPermission() {
  // The warning card appears only for 'denied', so it doesn't flash up before the first read ends.
  const [permission, setPermission] = useState<PushPermission>('undetermined')
  // Must keep its identity: useFocusEffect and the effect below run again whenever it changes.
  const read = useCallback(() => {
    // A failed read counts as undetermined, which shows no warning.
    push.permission().then(setPermission, () => setPermission('undetermined'))
  }, [])
  useFocusEffect(read)
  // Coming back from the system settings doesn't change the navigation focus, so the focus effect
  // alone would miss it.
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') read()
    })
    return () => subscription.remove()
  }, [read])
  return permission
}

export function PushSettings() {
  const t = useT()
  const userId = useSession((session) => session.user?.id)
  const permission = usePushPermission()
  // An account without saved preferences gives {}, and a category that is missing there shows as
  // on. With { chat: false }, chat is off and the other five are on.
  const { load, retry, change } = useLoad(
    userId === undefined ? null : '',
    async () => (await Pref.get())?.pushPrefs ?? {},
    'push settings',
  )
  // One message serves all the switches, and the next save clears it.
  const [failed, setFailed] = useState(false)

  // Updates the switch before the request and undoes that on failure. The error ends here, so the
  // row's run sees a finished promise either way.
  const save = async (key: Category['key'], on: boolean) => {
    // Other switches may be saving at the same time.
    const show = (isOn: boolean) => change((prefs) => ({ ...prefs, [key]: isOn }))
    show(on)
    setFailed(false)
    try {
      // Sends the changed category alone, so the request carries no outdated values of the others.
      await Pref.save({ pushPrefs: { [key]: on } })
    } catch {
      // The opposite of on is the earlier value, because the row is disabled while it saves and
      // can't change again in between.
      show(!on)
      setFailed(true)
    }
  }

  // A denied permission adds the card but leaves the switches usable, since they belong to the
  // account and not to this phone. Signed-out users see a hint in their place.
  return (
    <Screen title={t('推送管理')}>
      <ScrollView contentContainerStyle={{ padding: 16, paddingBottom: 40 }}>
        {permission === 'denied' && (
          <Touch
            style={[S.card, styles.row]}
            onPress={() => openAppSettings().catch(() => {})} // The card names the settings.
          >
            <Icon name="warning" size={22} color="#B7791F" />
            <View style={{ flex: 1 }}>
              <Text style={S.name}>{t('系统通知已关闭')}</Text>
              <Text style={styles.about}>
                {t(
                  '到账、转出等钱包通知也收不到。点这里去系统设置打开,再在下面按需关掉不想要的类别。',
                )}
              </Text>
            </View>
            <Icon name="chevron-right" size={18} color={color.muted} />
          </Touch>
        )}

        <Rows title={t('始终推送')}>
          <Row
            icon="shield"
            title={t('钱包与安全')}
            note={t('到账、转出、红包和返佣到账、登录验证。这些关乎你的资产,不能关闭。')}
            end={<Text style={[styles.about, styles.always]}>{t('始终开启')}</Text>}
          />
        </Rows>

        {userId === undefined ? (
          <Text style={styles.note}>{t('登录后可以分别设置每一类推送。')}</Text>
        ) : load.status === 'ready' ? (
          <Rows title={t('可选推送')}>
            {categories.map((category) => (
              <CategoryRow
                key={category.key}
                category={category}
                isOn={load.answer[category.key] ?? true}
                save={(on) => save(category.key, on)}
              />
            ))}
          </Rows>
        ) : (
          <LoadState load={load} onRetry={() => void retry()} />
        )}
        {failed && (
          <Text style={[styles.note, { color: color.redInk }]}>
            {t('设置没有保存成功,请检查网络后重试')}
          </Text>
        )}
        <Text style={styles.note}>
          {t('关掉某一类后,这一类既不会推送,也不会出现在消息中心。设置跟随账号,换手机也有效。')}
        </Text>
      </ScrollView>
    </Screen>
  )
}

type RowProps = {
  category: Category
  isOn: boolean
  save: (on: boolean) => Promise<void>
}

/**
 * Has a busy state of its own, so saving one category doesn't block the other rows.
 */
function CategoryRow({ category: { key, title, about }, isOn, save }: RowProps) {
  const t = useT()
  const { busy, run } = useBusy()
  return (
    <SwitchRow
      title={t(title)}
      note={t(about)}
      value={isOn}
      disabled={busy}
      onChange={(on) => void run(() => save(on))}
      testID={`push-${key}`}
    />
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 12, backgroundColor: '#FFF6E5' },
  about: { fontSize: 13, lineHeight: 18, color: color.muted, marginTop: 2 },
  always: { maxWidth: 72, textAlign: 'center' },
  note: { fontSize: 13, lineHeight: 19, color: color.muted, marginBottom: 12 },
})
