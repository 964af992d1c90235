/*
 * Lists numbered warnings and lets a share start only after the user has ticked the box. The
 * choice lives here, while visibility, the busy state and the start itself belong to the parent.
 * Where the platform can share sound, a switch for it is shown too.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { screenSharing } from '../../../platform/screenSharing'
import { CheckRow } from '../../../ui/CheckRow'
import { Sheet } from '../../../ui/Sheet'
import { Switch } from '../../../ui/Switch'
import { Text } from '../../../ui/Text'
import { TR, tc } from '../../../ui/tradePalette'

type Props = {
  visible: boolean
  /**
   * While true, the start button shows that it is loading and is disabled, so a share is not
   * started twice.
   */
  busy: boolean
  onClose: () => void
  /**
   * The argument is false wherever the platform cannot share sound, whatever the state says.
   */
  onStart: (withAudio: boolean) => void
}

/**
 * The texts serve as React keys, so no two may be equal; their order gives the numbers.
 */
const WARNINGS = [
  '分享期间,你手机屏幕上的所有内容都会被房间里的人看到,包括通知、聊天内容和钱包余额。',
  '恢复码、助记词、私钥页面会自动变成黑屏,不会被看到。',
  '观众的手机会不时把画面截图交给平台,用于内容审核。',
  '建议先打开勿扰模式,避免通知内容被看到。',
  '请不要分享他人有版权的视频或违规内容,违规会被管理员停止并处理。',
]

const initial = { isAccepted: false, hasSound: false }

/** Explains before a share what the others will see. */
export function ScreenConfirmSheet({ visible, busy, onClose, onStart }: Props) {
  const t = useT()
  const [choice, setChoice] = useState(initial)
  const [wasVisible, setWasVisible] = useState(visible)
  // Resets the choice during the render in which the sheet opens or closes, so each share needs a
  // new tick. React renders again before it shows anything, so an old tick does not flash up;
  // storing the new visibility keeps this from looping.
  if (visible !== wasVisible) {
    setWasVisible(visible)
    setChoice(initial)
  }
  const { isAccepted, hasSound } = choice

  return (
    <Sheet
      scroll
      visible={visible}
      onClose={onClose}
      title={t('分享屏幕')}
      cta={t('开始分享')}
      ctaDisabled={!isAccepted || busy}
      ctaLoading={busy}
      onCta={() => onStart(screenSharing.sound && hasSound)}
    >
      {WARNINGS.map((warning, index) => (
        <View key={warning} style={styles.row}>
          <Text style={styles.text}>{`${index + 1}.`}</Text>
          <Text style={[styles.text, { flex: 1 }]}>{t(warning)}</Text>
        </View>
      ))}
      {screenSharing.sound && (
        <View style={[styles.row, styles.sound]}>
          <View style={{ flex: 1 }}>
            <Text style={styles.label}>{t('同时分享手机声音')}</Text>
            <Text style={styles.small}>{t('播放视频或游戏的声音会一起传给观众')}</Text>
          </View>
          <Switch
            label={t('同时分享手机声音')}
            value={hasSound}
            onValueChange={(on) => setChoice({ ...choice, hasSound: on })}
          />
        </View>
      )}
      <CheckRow
        on={isAccepted}
        label={t('我已了解,开始后由我自己负责分享的内容')}
        onToggle={(isAccepted) => setChoice({ ...choice, isAccepted })}
        style={{ marginTop: 6, marginBottom: 10 }}
      />
      <Text style={styles.small}>
        {t(
          '点「开始分享」后,系统会询问是否允许录制屏幕,请选择允许。部分手机还需要在系统设置里允许 Zelvian 后台运行。',
        )}
      </Text>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8, marginBottom: 10 },
  text: { fontSize: 14, lineHeight: 20, color: tc.text },
  sound: {
    alignItems: 'center',
    padding: 14,
    borderRadius: TR.radius.card,
    backgroundColor: tc.card,
  },
  label: { fontSize: 14, fontWeight: '600', lineHeight: 20, color: tc.text },
  small: { fontSize: 12, lineHeight: 17, color: tc.sub },
})
