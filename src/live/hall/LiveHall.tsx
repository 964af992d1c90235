import { View } from 'react-native'
import { S } from '../../ui/theme'
import { LiveTab } from './LiveTab'
import { TopBar } from './TopBar'

/** The hall on a screen of its own. */
export function LiveHall() {
  return (
    <View style={S.screen}>
      <TopBar title="直播" />
      <LiveTab />
    </View>
  )
}
