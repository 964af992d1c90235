/*
 * Wraps `CodeForm` in a dialog that is visible while the proof waits for a code. The step in
 * `proof` alone opens and closes it, so cancelling calls `proof.back()`, which is ignored while a
 * request is running.
 */
import type { ComponentProps } from 'react'
import { useT } from '../../i18n/i18n'
import { DialogCard } from '../../ui/DialogCard'
import { Text } from '../../ui/Text'
import { cardText } from '../sheetKit'
import { CodeForm } from './CodeForm'

type Props = Pick<ComponentProps<typeof CodeForm>, 'proof' | 'submit' | 'tone'>

/** Asks for an e-mail code above the screen that requested it. */
export function CodeDialog({ proof, ...form }: Props) {
  const t = useT()
  if (proof.step !== 'code') return null
  return (
    <DialogCard keepOpen withCancel onClose={() => !proof.busy && proof.back()}>
      <Text style={[cardText.title, { marginTop: 12 }]}>{t('确认是你本人')}</Text>
      <CodeForm proof={proof} {...form} />
    </DialogCard>
  )
}
