/*
 * Sets up the bottom tabs and freezes the content of those out of view. Home is imported directly,
 * while the other four tabs go through lazyScreen. The navigator wraps each tab's content in
 * TabLayout, which puts FreezingTab inside the shared screen layout, so focus decides tab by tab
 * whether the content is frozen.
 */
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs'
import { useIsFocused } from '@react-navigation/native'
import { type ComponentProps, type ReactNode, useEffect, useState } from 'react'
import { lazyScreen } from '../navigation/lazyScreen'
import type { TabParams } from '../navigation/routes'
import { Freeze } from '../platform/Freeze'
import { ScreenLayout } from '../ui/ScreenFrame'
import { useLiveBalances } from '../wallet/balances/useLiveBalances'
import { Home } from '../wallet/home/Home'
import { TabBar } from './TabBar'

const Social = lazyScreen(() => import('../social/feed/SocialTab'), 'Social')
const Assets = lazyScreen(() => import('../wallet/assets/Assets'), 'Assets')
const Trade = lazyScreen(() => import('../trade/Trade'), 'Trade')
const Discover = lazyScreen(() => import('../dapp/discover/Discover'), 'Discover')
export const laterTabs = [Assets, Trade, Social, Discover]
const Tab = createBottomTabNavigator<TabParams>()

/**
 * A hidden tab freezes after this delay. Until then, its effects stop their polling and its animations
 * finish.
 */
const FREEZE_DELAY_MS = 1000

function FreezingTab({ children }: { children: ReactNode }) {
  const isFocused = useIsFocused()
  const [isFrozen, setFrozen] = useState(false)
  useEffect(() => {
    // Only a tab without focus starts the timer. Coming back after 400 ms runs the cleanup below,
    // so the 1000 ms never pass and the tab isn't frozen.
    if (isFocused) return
    const timer = setTimeout(() => setFrozen(true), FREEZE_DELAY_MS)
    return () => {
      clearTimeout(timer)
      setFrozen(false)
    }
  }, [isFocused])
  // When focus returns, isFrozen is still true during this render, because the cleanup runs later.
  // Checking isFocused as well thaws the tab at once.
  return <Freeze isHidden={isFrozen && !isFocused}>{children}</Freeze>
}

const TabLayout = ({ children, ...tab }: ComponentProps<typeof ScreenLayout>) => (
  <ScreenLayout {...tab}>
    <FreezingTab>{children}</FreezingTab>
  </ScreenLayout>
)

export function MainTabs() {
  useLiveBalances() // Called here because this component never freezes.
  return (
    <Tab.Navigator
      screenOptions={{ headerShown: false }}
      screenLayout={TabLayout}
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
