import { useState } from 'react'
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { EmailCodeField } from '../emailFields'
import { cardText } from '../sheetKit'
import type { Mode, RecoveryBackupFlow } from './useRecoveryBackup'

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

export function EmailCodeStep({ flow, mode }: { flow: RecoveryBackupFlow; mode: Mode }) {
  const t = useT()
  const [typed, setTyped] = useState('')
  const { title, about, submit } = texts[mode]
  const ready = typed.trim().length >= 4

  return (
    <>
      <View style={S.card}>
        <Text style={cardText.title}>{t(title)}</Text>
        <Text style={[cardText.hint, { marginBottom: 0 }]}>{t(about)}</Text>
      </View>
      <View style={S.card}>
        <Text style={S.label}>{t('邮箱验证码')}</Text>
        <EmailCodeField
          value={typed}
          onChangeText={setTyped}
          onSubmitEditing={() => void flow.submitRotateOtp(mode, typed)}
          placeholder={t('请输入验证码')}
          maxLength={8}
          editable={!flow.busy}
          autoFocus
          testID="recovery-email-code"
        />
        {flow.waiting && (
          <Text style={cardText.small} accessibilityLiveRegion="polite">
            {t('网络中断,正在等待服务确认新的恢复码是否生效。请不要关闭 App。')}
          </Text>
        )}
      </View>
      <GradientButton
        label={t(submit)}
        disabled={!ready}
        loading={flow.busy}
        onPress={() => void flow.submitRotateOtp(mode, typed)}
        testID="recovery-verify"
      />
      <LinkButton label={t('取消')} disabled={flow.busy} onPress={flow.cancel} />
    </>
  )
}
