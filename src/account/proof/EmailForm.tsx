/*
 * Shows the address field and the button that sends the code. If `proof.hasAddress` is set, the
 * address is plain text and can't be edited. The typed text lives in `proof`, and this form adds
 * the decision when to complain about its format.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { ErrorText } from '../../ui/ErrorText'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { cardText } from '../sheetKit'
import { isEmail } from './emailCode'
import type { EmailProof } from './useEmailProof'

/** The form for an e-mail address, to which a code is sent. */
export function EmailForm({ proof, autoFocus }: { proof: EmailProof; autoFocus?: boolean }) {
  const t = useT()
  // Becomes true when the field first loses focus and stays true, so nobody is told of a wrong
  // format while typing the address for the first time.
  const [left, setLeft] = useState(false)
  // An empty field isn't reported as wrong, though the button stays disabled.
  const isWrong = left && !!proof.typed && !isEmail(proof.typed)

  // The field shows `proof.typed`, while the button checks `proof.email`, which is also set for a
  // fixed address. An error of the proof hides the format message.
  return (
    <View>
      {proof.hasAddress ? (
        <Text style={S.input}>{proof.email}</Text>
      ) : (
        <TextInput
          style={S.input}
          value={proof.typed}
          onChangeText={proof.type}
          onBlur={() => setLeft(true)}
          onSubmitEditing={() => proof.sendCode()}
          returnKeyType="send"
          keyboardType="email-address"
          verbatim
          autoComplete="email"
          autoFocus={autoFocus}
          placeholder="name@example.com"
          aria-label={t('邮箱')}
          testID="proof-email"
        />
      )}
      <ErrorText text={proof.error || (isWrong && t('邮箱格式不正确'))} style={cardText.wrong} />
      <View style={{ height: 14 }} />
      <GradientButton
        label={t('发送验证码')}
        onPress={() => proof.sendCode()}
        disabled={!isEmail(proof.email)}
        loading={proof.busy}
        testID="proof-send"
      />
    </View>
  )
}
