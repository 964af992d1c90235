/*
 * Shows the checkbox only if the draft offers sponsorship; the tick is kept in the draft's `gas`,
 * and the hint is built from its status and quote.
 */
import { useT } from '../../i18n/i18n'
import { CheckRow } from '../../ui/CheckRow'
import { sponsorshipHint } from './rules/sponsorship'
import type { SendDraft } from './useSendDraft'

/** Checkbox to let the service pay the network fee. */
export function SponsorChoice({ gas }: { gas: SendDraft['gas'] }) {
  const t = useT()
  if (!gas.offered) return null
  return (
    <CheckRow
      on={gas.isRequested}
      label={t('使用 Gas 代付')}
      hint={sponsorshipHint(gas.status, gas.quote, gas.quoting, t)}
      onToggle={gas.setRequested}
      style={{ marginTop: 12 }}
      testID="send-sponsor"
    />
  )
}
