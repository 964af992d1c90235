/*
 * Shows the card for entering the emailed code, leaving the input to `CodeForm` and using the
 * proof's own `back` to return to the address.
 */
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { CodeForm } from '../proof/CodeForm'
import type { EmailProof } from '../proof/useEmailProof'

export function CodeStep({ proof }: { proof: EmailProof }) {
  const t = useT()
  return (
    <View style={S.card}>
      <Text style={S.label}>{`${t('邮箱验证码')} (${proof.email})`}</Text>
      <CodeForm proof={proof} submit="验证并继续" onBack={proof.back} />
    </View>
  )
}
