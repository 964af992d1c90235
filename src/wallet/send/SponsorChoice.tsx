import { useT } from '../../i18n/i18n'
import { CheckRow } from '../../ui/CheckRow'
import { sponsorshipHint } from './rules/sponsorship'
import type { SendDraft } from './useSendDraft'

/** Where the service offers it: let it pay the network fee, and on what terms it does. */
export function SponsorChoice({ gas }: { gas: SendDraft['gas'] }) {
  const t = useT()
  if (!gas.offered) return null
  return (
    <CheckRow
      on={gas.wanted}
      label={t('使用 Gas 代付')}
      hint={sponsorshipHint(gas.status, gas.quote, gas.quoting, t)}
      onToggle={gas.setWanted}
      style={{ marginTop: 12 }}
      testID="send-sponsor"
    />
  )
}
