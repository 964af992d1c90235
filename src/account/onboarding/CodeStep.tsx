import * as Clipboard from 'expo-clipboard'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { sixDigits } from '../emailCode'
import { EmailCodeField } from '../emailFields'
import { cardText } from '../sheetKit'
import type { OnboardingFlow } from './useOnboarding'

export function CodeStep({ flow }: { flow: OnboardingFlow }) {
  const t = useT()
  const [nothingToPaste, setNothingToPaste] = useState(false)
  const { resend } = flow

  const type = (text: string) => {
    setNothingToPaste(false)
    flow.setCode(text)
  }

  const paste = async () => {
    const found = sixDigits(await Clipboard.getStringAsync().catch(() => ''))
    if (found) type(found)
    else setNothingToPaste(true)
  }

  const resendLabel = () => {
    if (resend.sending) return t('正在发送…')
    if (resend.left > 0) return fmtT(t('{n} 秒后可重新发送'), { n: resend.left })
    return t('重新发送')
  }

  return (
    <View style={S.card}>
      <Text style={S.label}>{`${t('邮箱验证码')} (${flow.email})`}</Text>
      <Text style={cardText.hint}>
        {fmtT(t('验证码已发送到 {email},10 分钟内有效'), { email: flow.email.trim() })}
      </Text>
      <View style={{ flexDirection: 'row', gap: 10, marginBottom: 14 }}>
        <EmailCodeField
          style={[S.input, { flex: 1, width: undefined }, !!flow.code && styles.digits]}
          value={flow.code}
          onChangeText={type}
          testID="onboarding-code"
        />
        <Pressable
          onPress={paste}
          accessibilityRole="button"
          style={[
            S.btnGhost,
            { borderRadius: 10, paddingHorizontal: 16, justifyContent: 'center' },
          ]}
        >
          <Text style={S.btnGhostText}>{t('粘贴')}</Text>
        </Pressable>
      </View>
      {nothingToPaste && (
        <Text style={[cardText.wrong, { marginTop: -8, marginBottom: 12 }]}>
          {t('剪贴板里没有 6 位验证码')}
        </Text>
      )}
      <GradientButton
        label={t('验证并继续')}
        onPress={flow.verify}
        disabled={flow.code.length < 4}
        loading={flow.busy}
        testID="onboarding-verify"
      />
      <LinkButton
        label={resendLabel()}
        onPress={flow.sendAgain}
        disabled={resend.left > 0 || resend.sending || flow.busy}
      />
      {!!resend.note && <Text style={S.emptyText}>{resend.note}</Text>}
      <LinkButton
        label={t('返回上一步')}
        onPress={() => {
          setNothingToPaste(false)
          flow.backToEmail()
        }}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  digits: { fontSize: 18, letterSpacing: 2 },
})
