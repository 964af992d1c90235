/*
 * Shows a room's settings and passes each change to the owner through callbacks. Values are read
 * from `room`, so a control shows a new choice only after the owner passes an updated room. The
 * announcement is the exception: its draft is kept here and goes out only when the save button is
 * pressed.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { LiveJoinMode, LiveRoomInfo, MicMode } from '../../api/live'
import { MAX_TICKERS } from '../../chat/store/groupRecords'
import { formatClock } from '../../format/times'
import { fmtT, useT } from '../../i18n/i18n'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { Field } from '../../ui/Field'
import { Icon } from '../../ui/Icon'
import { Sheet } from '../../ui/Sheet'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow, S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { fieldText, ModeChoice } from './ModeChoice'

/**
 * The `onSet` callbacks carry a new value, while the others only report that a row or button was
 * pressed and leave the next step to the owner.
 */
type Props = {
  visible: boolean
  room: LiveRoomInfo
  /**
   * Null, missing and empty titles all show the room as not linked.
   */
  linkedGroupTitle?: string | null
  onClose: () => void
  onChangeBg: () => void
  onSetAnnouncement: (text: string) => void
  onSetMicMode: (mode: MicMode) => void
  onSetJoinMode: (mode: LiveJoinMode) => void
  /** Null removes the limit. */
  onSetDuration: (minutes: number | null) => void
  onPickTicker: () => void
  onClearTickers: () => void
  onOpenGroupLink: () => void
  onOpenDapps: () => void
  onOpenBanned: () => void
}

/**
 * The choices for a room without a password. A password room gets LOCKED as a third one, which
 * disappears once `room.joinMode` has changed to another mode.
 */
const JOIN_MODES: { mode: LiveJoinMode; label: string }[] = [
  { mode: 'public', label: '公开' },
  { mode: 'private', label: '私密' },
]
/** Only rooms created with a password can use this mode. */
const LOCKED = { mode: 'password', label: '口令' } as const

/** The host's settings, as the service has them. */
export function RoomSettingsSheet(props: Props) {
  const t = useT()
  // The duration chips use minutes as string keys: two hours is "120" and gives 120. The key for
  // no limit is '', which Number turns into 0 and `||` into null.
  const { visible, room, linkedGroupTitle, onSetDuration } = props
  // A missing `micMode` counts as approval, and a missing `joinMode` is shown as public. `endsAt`
  // is in seconds, so it is multiplied by 1000 for Date; while it is set, no duration chip is
  // marked.
  const { micMode = 'approval', joinMode, endsAt } = room
  // A missing list counts as 0. The count decides which buttons appear: adding only below
  // MAX_TICKERS, clearing only above 0.
  const tickers = room.tickers?.length ?? 0
  const dapps = room.dapps?.length ?? 0
  const saved = room.announcement ?? ''
  // `over` is the saved announcement that the draft was typed over, and the draft is shown only
  // while the two still match. If "A" is saved and the user types "B", the state is { text: "B",
  // over: "A" }. When the room then arrives with "C", "A" no longer matches and the field shows
  // "C", so a newer announcement replaces an unsaved draft without an effect to reset it.
  const [typed, setTyped] = useState({ text: saved, over: saved })

  return (
    <Sheet visible={visible} onClose={props.onClose} title={t('直播设置')} scroll>
      <View style={styles.settings}>
        <SettingRow label="更换背景图" value={t('从相册选择')} onPress={props.onChangeBg} />
        <Announcement
          saved={saved}
          draft={typed.over === saved ? typed.text : saved}
          onType={(text) => setTyped({ text, over: saved })}
          onSave={props.onSetAnnouncement}
        />
        <ModeChoice
          label="发言模式"
          modes={[
            { mode: 'approval', label: '举手审批' },
            { mode: 'free', label: '自由上麦' },
            { mode: 'listen_only', label: '纯听' },
          ]}
          value={micMode}
          onChange={props.onSetMicMode}
          hint={micMode === 'listen_only' && '纯听电台:仅主持可发言,听众全程静音。'}
        />
        <ModeChoice
          label="谁能进"
          modes={joinMode === 'password' ? [...JOIN_MODES, LOCKED] : JOIN_MODES}
          value={joinMode ?? 'public'}
          onChange={props.onSetJoinMode}
          hint={joinMode === 'private' && '私密房不在大厅展示,仅凭房号/链接进入。'}
        />
        <View>
          <Text style={S.label}>{t('直播时长')}</Text>
          <ChoiceChips
            label={t('直播时长')}
            options={[
              { key: '', label: t('不限时') },
              { key: '30', label: fmtT(t('{n}分钟'), { n: 30 }) },
              ...[1, 2].map((n) => ({ key: String(n * 60), label: fmtT(t('{n}小时'), { n }) })),
            ]}
            // A room with a time limit shows its end below.
            chosen={endsAt ? null : ''}
            onChoose={(minutes) => onSetDuration(Number(minutes) || null)}
          />
          {!!endsAt && (
            <Text style={fieldText.hint}>
              {fmtT(t('将于 {time} 自动结束'), { time: formatClock(new Date(endsAt * 1000)) })}
            </Text>
          )}
        </View>
        <View>
          <Text style={S.label}>{t('挂币行情')}</Text>
          <View style={styles.chips}>
            {tickers < MAX_TICKERS && (
              <SmallButton label={t('添加代币')} onPress={props.onPickTicker} />
            )}
            {tickers > 0 && (
              <SmallButton
                danger
                label={`${t('清空')} (${tickers})`}
                onPress={props.onClearTickers}
              />
            )}
          </View>
        </View>
        <View>
          <SettingRow
            label="挂社群"
            value={linkedGroupTitle || t('未挂')}
            onPress={props.onOpenGroupLink}
          />
          <SettingRow
            label="挂 DApp"
            value={dapps ? fmtT(t('已挂 {n} 个'), { n: dapps }) : t('未挂')}
            onPress={props.onOpenDapps}
          />
          <SettingRow label="黑名单" value={t('被移出的用户')} onPress={props.onOpenBanned} />
        </View>
      </View>
    </Sheet>
  )
}

/**
 * `saved` is what the room has and `draft` is what the field shows; the two are compared to decide
 * whether there is something to save.
 */
type AnnouncementProps = {
  saved: string
  draft: string
  onType: (text: string) => void
  onSave: (text: string) => void
}

function Announcement({ saved, draft, onType, onSave }: AnnouncementProps) {
  const t = useT()
  // Both sides are trimmed before comparing, so adding only spaces at the ends leaves the button
  // disabled. Clearing a saved announcement does count as a change and saves ''.
  const text = draft.trim()
  const label = t('公告', '直播公告')
  return (
    <View>
      <Field
        multiline
        maxLength={500}
        label={label}
        placeholder={t('进房置顶提示')}
        value={draft}
        onChangeText={onType}
        style={styles.announcement}
      />
      <GradientButton
        tone={text === saved.trim() ? 'quiet' : 'blue'}
        disabled={text === saved.trim()}
        label={t('保存公告')}
        onPress={() => onSave(text)}
      />
    </View>
  )
}

/**
 * The label must already be translated, because it can contain a count, as in the button that
 * clears the tickers.
 */
type SmallProps = { label: string; danger?: boolean; onPress: () => void }

const SmallButton = ({ label, danger = false, onPress }: SmallProps) => (
  <Touch onPress={onPress} style={styles.small}>
    <Text style={[styles.smallLabel, danger && { color: color.redInk }]}>{label}</Text>
  </Touch>
)

/**
 * `label` is a source text that the row translates. `value` is shown as it is, because it can be
 * the title of a group, so callers translate it themselves where needed.
 */
type RowProps = { label: string; value: string; onPress: () => void }

function SettingRow({ label, value, onPress }: RowProps) {
  const t = useT()
  return (
    <Touch onPress={onPress} style={styles.row}>
      <Text style={S.name}>{t(label)}</Text>
      <OneLine style={styles.rowValue}>{value}</OneLine>
      <Icon name="chevron-right" size={16} color={color.muted} />
    </Touch>
  )
}

/**
 * `rowValue` takes the remaining width, which pushes the chevron to the right edge and gives long
 * values a limit.
 */
const styles = StyleSheet.create({
  settings: { gap: 18, paddingBottom: 8 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  small: {
    minHeight: 36,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 999,
    backgroundColor: color.surface2,
  },
  smallLabel: { fontFamily: ff.bodyMed, fontSize: 13, color: color.text },
  announcement: { minHeight: 70, marginBottom: 8, textAlignVertical: 'top' },
  row: { ...inRow, gap: 6, minHeight: 48 },
  rowValue: { flex: 1, fontSize: 13, color: color.muted, textAlign: 'right' },
})
