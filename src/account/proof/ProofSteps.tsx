/*
 * Switches between the two forms by `proof.step`: "email" shows the address form, any other step
 * the code form. Both share one `proof`, so going back from the code calls `proof.back` and this
 * component keeps no state.
 */
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { cardText } from '../sheetKit'
import { CodeForm } from './CodeForm'
import { EmailForm } from './EmailForm'
import type { EmailProof } from './useEmailProof'

/** Asks for the e-mail address and then for the code. `hint` is already translated. */
export function ProofSteps({ proof, hint }: { proof: EmailProof; hint: string }) {
  const t = useT()
  return proof.step === 'email' ? (
    <>
      <Text style={cardText.title}>{t('验证邮箱')}</Text>
      <Text style={cardText.hint}>{hint}</Text>
      <EmailForm proof={proof} autoFocus />
    </>
  ) : (
    <>
      <Text style={cardText.title}>{t('邮箱验证码')}</Text>
      <CodeForm proof={proof} submit="验证" onBack={proof.back} />
    </>
  )
}
