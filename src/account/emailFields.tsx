import { useState } from 'react'
import { Keyboard, type TextInputProps } from 'react-native'
import { useT } from '../i18n/i18n'
import { Text } from '../ui/Text'
import { TextInput } from '../ui/TextInput'
import { S, theme } from '../ui/theme'
import { isEmail } from './emailCode'
import { cardText } from './sheetKit'

/** The address of an account. It says so when the user leaves it with something else inside. */
export function EmailField(props: TextInputProps & { value: string }) {
  const t = useT()
  const [left, setLeft] = useState(false)

  return (
    <>
      <TextInput
        style={S.input}
        onBlur={() => setLeft(true)}
        onSubmitEditing={Keyboard.dismiss}
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="email"
        placeholder="name@example.com"
        placeholderTextColor={theme.color.muted}
        accessibilityLabel={t('邮箱')}
        {...props}
      />
      {left && !!props.value && !isEmail(props.value) && (
        <Text style={cardText.wrong}>{t('邮箱格式不正确')}</Text>
      )}
    </>
  )
}

/** The code that came by e-mail, which phones offer to fill in. */
export function EmailCodeField(props: TextInputProps) {
  const t = useT()
  return (
    <TextInput
      style={S.input}
      onSubmitEditing={Keyboard.dismiss}
      keyboardType="number-pad"
      textContentType="oneTimeCode"
      autoComplete="one-time-code"
      placeholder={t('6 位验证码')}
      placeholderTextColor={theme.color.muted}
      accessibilityLabel={t('邮箱验证码')}
      {...props}
    />
  )
}
