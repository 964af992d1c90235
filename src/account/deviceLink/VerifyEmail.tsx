/*
 * Shows the e-mail step of linking a new device as one card with two faces. `useEmailProof` holds
 * the state: in the step `email` the card asks for the address, in any other step for the code.
 * `signInByCode` then turns the proof into a session.
 */
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { CodeForm } from '../proof/CodeForm'
import { EmailForm } from '../proof/EmailForm'
import { useEmailProof } from '../proof/useEmailProof'
import { cardText } from '../sheetKit'
import { signInByCode } from './signInByCode'

/** Signs the new device in, so that it may ask for the account's keys. */
export function VerifyEmail() {
  const t = useT()
  const proof = useEmailProof({
    // Only an explicit `false` makes an address unknown; if `hasAccount` is missing, the result is
    // still true.
    isKnown: ({ hasAccount }) => hasAccount !== false,
    onProof: signInByCode,
  })

  return (
    <View style={S.card}>
      {proof.step === 'email' ? (
        <>
          <Text style={cardText.title}>{t('验证邮箱')}</Text>
          <Text style={cardText.hint}>
            {t('扫码恢复无需登录。先输入你注册钱包时用的邮箱,我们发一条验证码。')}
          </Text>
          <EmailForm proof={proof} autoFocus />
        </>
      ) : (
        <>
          <Text style={cardText.title}>{t('邮箱验证码')}</Text>
          <CodeForm proof={proof} submit="验证" onBack={proof.back} />
        </>
      )}
    </View>
  )
}
