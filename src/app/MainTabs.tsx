import { createBottomTabNavigator } from '@react-navigation/bottom-tabs'
import { onOpen } from '../navigation/onOpen'
import type { TabParams } from '../navigation/routes'
import { ScreenLayout } from '../ui/ScreenFrame'
import { Home } from '../wallet/home/Home'
import { TabBar } from './TabBar'

const Social = onOpen(() => import('../social/feed/SocialTab'), 'Social')
const Assets = onOpen(() => import('../wallet/assets/Assets'), 'Assets')
const Trade = onOpen(() => import('../trade/Trade'), 'Trade')
const Discover = onOpen(() => import('../dapp/discover/Discover'), 'Discover')
export const laterTabs = [Assets, Trade, Social, Discover]
const Tab = createBottomTabNavigator<TabParams>()

export function MainTabs() {
  return (
    <Tab.Navigator
      screenOptions={{ headerShown: false }}
      screenLayout={ScreenLayout}
      tabBar={(props) => <TabBar {...props} />}
    >
      <Tab.Screen name="home" component={Home} />
      <Tab.Screen name="market" component={Social} />
      <Tab.Screen name="trade" component={Trade} />
      <Tab.Screen name="discover" component={Discover} />
      <Tab.Screen name="assets" component={Assets} />
    </Tab.Navigator>
  )
}
