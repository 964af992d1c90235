/*
 * Shows the input for an e-mail code with buttons to paste, verify and resend. The code,
 * countdown, errors and requests belong to `proof`; the form itself remembers just whether the
 * last paste found nothing. Typed and pasted text both go through `type`, which hands it to
 * `proof.typeCode`.
 */
import * as Clipboard from 'expo-clipboard'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { ErrorText } from '../../ui/ErrorText'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { S } from '../../ui/theme'
import { type ButtonTone, GradientButton } from '../../ui/walletKit'
import { cardText } from '../sheetKit'
import { sixDigits } from './emailCode'
import type { EmailProof } from './useEmailProof'

/**
 * `submit` and `placeholder` are translated in the form, so callers pass the untranslated text.
 */
type Props = {
  proof: EmailProof
  /** Label of the main button. */
  submit: string
  /** "sell" is a red button for actions that can't be undone. */
  tone?: ButtonTone
  placeholder?: string
  /** Returns to the previous step. */
  onBack?: () => void
}

/** The form for an e-mail code. */
export function CodeForm({ proof, submit, tone, placeholder = '6 位验证码', onBack }: Props) {
  const t = useT()
  const [nothingToPaste, setNothingToPaste] = useState(false)
  const { code, secondsLeft } = proof

  // Any new input removes the message about the clipboard.
  const type = (text: string) => {
    setNothingToPaste(false)
    proof.typeCode(text)
  }

  const paste = async () => {
    // Reading the clipboard can be refused. That is treated like a clipboard without a code, so
    // the user gets a message instead of an unhandled rejection.
    const found = sixDigits(await Clipboard.getStringAsync().catch(() => ''))
    if (found) type(found)
    else setNothingToPaste(true)
  }

  // An error of the proof takes precedence over the paste message, as there is room for one.
  const problem = proof.error || (nothingToPaste ? t('剪贴板里没有 6 位验证码') : '')

  // The main button needs four characters after trimming: "123 " leaves it disabled, "1234"
  // enables it. The placeholder names six digits only if `proof.digits` is 6. Resending waits for
  // the countdown and for a running request, and going back is blocked during a request as well.
  return (
    <View>
      <Text style={cardText.hint}>
        {fmtT(t('验证码已发送到 {email},10 分钟内有效'), { email: proof.email })}
      </Text>
      <View style={styles.row}>
        <TextInput
          style={[S.input, styles.field, !!code && styles.digits]}
          value={code}
          onChangeText={type}
          onSubmitEditing={() => proof.verify()}
          keyboardType="number-pad"
          textContentType="oneTimeCode"
          autoComplete="one-time-code"
          autoFocus
          placeholder={t(proof.digits === 6 ? placeholder : '邮箱验证码')}
          aria-label={t('邮箱验证码')}
          testID="proof-code"
        />
        <Touch onPress={paste} style={[S.btnGhost, styles.paste]}>
          <Text style={S.btnGhostText}>{t('粘贴')}</Text>
        </Touch>
      </View>
      <ErrorText text={problem} style={[cardText.wrong, styles.problem]} />
      <GradientButton
        label={t(submit)}
        tone={tone}
        onPress={() => proof.verify()}
        disabled={code.trim().length < 4}
        loading={proof.busy}
        testID="proof-verify"
      />
      <LinkButton
        label={secondsLeft > 0 ? fmtT(t('{n} 秒后可重新发送'), { n: secondsLeft }) : t('重新发送')}
        onPress={proof.sendAgain}
        disabled={secondsLeft > 0 || proof.busy}
      />
      {!!proof.note && <Text style={S.emptyText}>{proof.note}</Text>}
      {onBack && <LinkButton label={t('返回上一步')} onPress={onBack} disabled={proof.busy} />}
    </View>
  )
}

/**
 * `digits` is applied once there is a code, so the placeholder keeps the normal size and spacing.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10, marginBottom: 14 },
  field: { flex: 1, width: undefined },
  digits: { fontSize: 18, letterSpacing: 2 },
  paste: { borderRadius: 10, paddingHorizontal: 12, justifyContent: 'center' },
  problem: { marginTop: -8, marginBottom: 12 },
})
