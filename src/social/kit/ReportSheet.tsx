/*
 * Lists the reasons for a report as rows and passes the key of the tapped one to `onSubmit` at
 * once, without a step to confirm. It keeps no state of its own. The owner sets `busy` while it is
 * sending, which disables all rows and so prevents a second report.
 */
import { StyleSheet } from 'react-native'
import type { ReportReason } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { DialogRow } from './DialogRow'

/**
 * The rows appear in this order. `key` is what `onSubmit` receives, while `label` is source text
 * that goes through `t` during rendering, where the hook is available.
 */
const REASONS: readonly { key: ReportReason; label: string }[] = [
  { key: 'spam', label: '垃圾信息 / 广告' },
  { key: 'scam', label: '诈骗 / 欺诈' },
  { key: 'abuse', label: '辱骂 / 骚扰' },
  { key: 'illegal', label: '违法 / 违规内容' },
  { key: 'other', label: '其他' },
]

type Props = { onSubmit: (reason: ReportReason) => void; busy: boolean }

/** Asks why something is reported. Stands in a `DialogCard`, whose owner sends the report. */
export function ReportSheet({ onSubmit, busy }: Props) {
  const t = useT()
  return (
    <>
      <Text role="heading" style={styles.title}>
        {t('举报')}
      </Text>
      <Text style={styles.hint}>{t('我们会在 24 小时内处理')}</Text>
      {REASONS.map(({ key, label }) => (
        <DialogRow
          key={key}
          icon="flag"
          label={t(label)}
          disabled={busy}
          onPress={() => onSubmit(key)}
        />
      ))}
    </>
  )
}

const styles = StyleSheet.create({
  title: { marginTop: 12, fontSize: 18, fontWeight: '700', color: theme.color.text },
  hint: { marginTop: 4, marginBottom: 8, fontSize: 13, color: theme.color.muted },
})
