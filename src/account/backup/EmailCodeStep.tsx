/*
 * Shows the step where the user enters the emailed code before a recovery code is created or
 * replaced. The flow object holds the state: its mode picks the texts, and its proof drives both
 * the form and the way back.
 */
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { CodeForm } from '../proof/CodeForm'
import { cardText } from '../sheetKit'
import { oldCodeNote } from './oldCodeNote'
import type { RecoveryBackupFlow } from './useRecoveryBackup'

/**
 * The keys must match the values of flow.mode. The title and about texts are translated while
 * rendering, but submit goes to CodeForm untranslated.
 */
const texts = {
  first: {
    title: '验证邮箱以生成恢复码',
    about: '我们已向你的账号邮箱发送了验证码。验证通过后会生成恢复码并备份你的全部钱包。',
    submit: '验证并生成',
  },
  rotate: {
    title: '验证邮箱以更换恢复码',
    about:
      '我们已向你的账号邮箱发送了验证码。输入验证码后,将把全部钱包重新备份到新的恢复码,并使旧码失效。',
    submit: '验证并更换',
  },
}

export function EmailCodeStep({ flow }: { flow: RecoveryBackupFlow }) {
  const t = useT()
  const { title, about, submit } = texts[flow.mode]
  // In first mode this is false, so the usual text appears. In rotate mode, a note replaces the
  // usual text, which says that the old code stops working.
  const kept = flow.mode === 'rotate' && oldCodeNote(flow.left, t)

  return (
    <>
      <View style={S.card}>
        <Text style={cardText.title}>{t(title)}</Text>
        <Text style={[cardText.hint, { marginBottom: 0 }]}>{kept || t(about)}</Text>
      </View>
      <View style={S.card}>
        <Text style={S.label}>{t('邮箱验证码')}</Text>
        <CodeForm proof={flow.proof} submit={submit} placeholder="请输入验证码" />
        {flow.waiting && (
          <Text style={cardText.small} accessibilityLiveRegion="polite">
            {t('网络中断,正在等待服务确认新的恢复码是否生效。请不要关闭 App。')}
          </Text>
        )}
        <LinkButton label={t('取消')} disabled={flow.busy} onPress={flow.proof.back} />
      </View>
    </>
  )
}
