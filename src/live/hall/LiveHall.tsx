import { useT } from '../../i18n/i18n'
import { Screen } from '../../ui/headers'
import { LiveTab } from './LiveTab'

/** The list of rooms as a separate screen. */
export function LiveHall() {
  const t = useT()
  return (
    <Screen title={t('直播')}>
      <LiveTab />
    </Screen>
  )
}
