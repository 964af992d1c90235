import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { SubHeader } from '../../ui/headers'
import { S } from '../../ui/theme'
import { LiveTab } from './LiveTab'

/** The hall on a screen of its own. */
export function LiveHall() {
  const t = useT()
  return (
    <View style={S.screen}>
      <SubHeader title={t('直播')} />
      <LiveTab />
    </View>
  )
}
