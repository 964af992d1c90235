import { useState } from 'react'
import { View } from 'react-native'
import { Auth } from '../../api/account'
import { useT } from '../../i18n/i18n'
import { humanError } from '../../ui/humanError'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { isEmail } from '../emailCode'
import { EmailCodeField, EmailField } from '../emailFields'
import { cardText } from '../sheetKit'
import { signInByCode } from './signInByCode'

/** Signs the new device in, so that it may ask for the account's keys. */
export function VerifyEmail() {
  const t = useT()
  const [step, setStep] = useState<'email' | 'otp'>('email')
  const [email, setEmail] = useState('')
  const [code, setCode] = useState('')
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')

  async function attempt(work: () => Promise<unknown>) {
    setError('')
    setBusy(true)
    try {
      await work()
    } catch (err) {
      setError(humanError(err))
    }
    setBusy(false)
  }

  const sendCode = () =>
    attempt(async () => {
      await Auth.otpBegin(email.trim())
      setStep('otp')
    })

  const back = () => {
    setStep('email')
    setCode('')
    setError('')
  }

  return (
    <View style={S.card}>
      {step === 'email' ? (
        <>
          <Text style={cardText.title}>{t('验证邮箱')}</Text>
          <Text style={cardText.hint}>
            {t('扫码恢复无需登录。先输入你注册钱包时用的邮箱,我们发一条验证码。')}
          </Text>
          <EmailField value={email} onChangeText={setEmail} testID="link-email" />
        </>
      ) : (
        <>
          <Text style={cardText.title}>{t('邮箱验证码')}</Text>
          <Text style={cardText.hint}>{email.trim()}</Text>
          <EmailCodeField value={code} onChangeText={setCode} testID="link-code" />
        </>
      )}
      {!!error && <Text style={cardText.wrong}>{error}</Text>}
      <View style={{ height: 14 }} />
      {step === 'email' ? (
        <GradientButton
          label={t('发送验证码')}
          onPress={sendCode}
          disabled={!isEmail(email)}
          loading={busy}
          testID="link-send-code"
        />
      ) : (
        <>
          <GradientButton
            label={t('验证')}
            onPress={() => attempt(() => signInByCode(email.trim(), code.trim()))}
            disabled={code.length < 4}
            loading={busy}
            testID="link-verify"
          />
          <LinkButton label={t('返回上一步')} onPress={back} />
        </>
      )}
    </View>
  )
}
