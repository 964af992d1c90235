/*
 * Shows the creation of an MPC wallet as a fixed list of rows. `ProgressStep` combines the flow's
 * reports with these rows and works out the status of each, and `StepRow` turns a status into a
 * marker, a colour and an opacity. `StepRow` depends only on its props, so the private-key
 * progress screen uses it too.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { color, disc, ff, inRow, S } from '../../ui/theme'
import { detectPasskeyTier } from '../keys/bridge'
import { cardText } from '../sheetKit'
import type { Progress, ProgressStep as Row } from './useOnboarding'

const passkeyDetails: Record<string, string> = {
  synced: 'Face ID / 系统通行密钥 · 云端同步',
  device: '指纹 / 人脸 · 此设备专用',
}

/**
 * The order counts, because a report for a later row completes the earlier ones. The passkey
 * detail is chosen once, when the module loads; a tier without an entry gets the general text.
 */
const rows: { step: Row; title: string; detail: string }[] = [
  {
    step: 'passkey',
    title: '通行密钥验证',
    detail: passkeyDetails[detectPasskeyTier().tier] ?? '指纹 / 人脸 · 应用内安全存储 · 此设备专用',
  },
  { step: 'dkg', title: '生成链上身份', detail: '为你生成多链地址(MPC 协议)' },
  { step: 'finalize', title: '钱包就绪', detail: '加密备份 + 本地存储完成' },
]

const markerColors: Record<string, string> = {
  done: color.greenInk,
  failed: color.redInk,
  active: color.primaryH,
}

type RowProps = {
  /** Absent for steps that haven't started. */
  status?: string
  number: number
  title: string
  detail?: string
  testID?: string
}

/** One step of the wallet creation. */
export function StepRow({ status, number, title, detail, testID }: RowProps) {
  // A waiting row keeps its number, as would one with an unknown status.
  const sign = () => {
    if (status === 'done') return <Icon name="check" size={16} color="#fff" strokeWidth={3} />
    if (status === 'active') return <ActivityIndicator size={16} color="#fff" />
    return <Text style={styles.markerText}>{status === 'failed' ? '!' : number}</Text>
  }
  // A missing status looks up the empty key, finds nothing and gives the muted colour.
  const backgroundColor = markerColors[status ?? ''] ?? color.muted
  return (
    <View style={styles.row} testID={testID}>
      <View style={[styles.marker, { backgroundColor }]}>{sign()}</View>
      <View style={{ flex: 1, opacity: status ? 1 : 0.5 }}>
        <Text style={S.name}>{title}</Text>
        {!!detail && <Text style={styles.detail}>{detail}</Text>}
      </View>
    </View>
  )
}

export function ProgressStep({ progress }: { progress: Progress }) {
  const t = useT()
  // With reports for `passkey` and `dkg` this is 1, so the passkey row counts as done. Without
  // reports it is -1 and completes nothing.
  const latest = rows.findLastIndex(({ step }) => progress[step])

  return (
    <View style={S.card}>
      <Text style={cardText.title}>{t('正在创建你的钱包')}</Text>
      <Text style={cardText.hint}>{t('通常需要 10–20 秒,请不要退出应用')}</Text>
      {rows.map(({ step, title, detail }, index) => {
        // A step without a report has no entry; its row stays pending with the fixed detail unless
        // a later step has begun.
        const { status: reported, msg } = progress[step] ?? {}
        // The passkey step reports no end, so the start of a later step completes it.
        const status = index < latest && reported !== 'failed' ? 'done' : reported
        // A message from the flow replaces the fixed detail, but an empty one doesn't. The test ID
        // contains the status, so `progress-dkg-done` appears only once that row is done.
        return (
          <StepRow
            key={step}
            status={status}
            number={index + 1}
            title={t(title)}
            detail={t(msg || detail)}
            testID={`progress-${step}-${status ?? 'pending'}`}
          />
        )
      })}
      <Text style={[S.emptyText, { marginTop: 8 }]}>
        {t('DKLS23 MPC,完整私钥从未在任何地方存在过')}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 12, paddingVertical: 12 },
  marker: disc(30),
  markerText: { color: '#fff', fontFamily: ff.bodySemi, fontSize: 14 },
  detail: { fontSize: 13, color: color.muted, marginTop: 2 },
})
