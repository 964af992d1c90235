import { useT } from '../../i18n/i18n'
import { Screen } from '../../ui/headers'
import { LiveTab } from './LiveTab'

/** The hall on a screen of its own. */
export function LiveHall() {
  const t = useT()
  return (
    <Screen title={t('直播')}>
      <LiveTab />
    </Screen>
  )
}
