/*
 * Shows one of two minimal screens, chosen by the query of the address. Without a query, the tabs
 * appear inside a stack navigator; with one such as ?rows=5000, a plain list of that many rows
 * does. Each tab renders the same small component, which uses the state, image and gradient
 * libraries once, so their cost is part of the start.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs'
import { NavigationContainer } from '@react-navigation/native'
import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { registerRootComponent } from 'expo'
import { Image } from 'expo-image'
import { LinearGradient } from 'expo-linear-gradient'
import { lazy, Suspense } from 'react'
// biome-ignore lint/style/noRestrictedImports: this page must not contain code of the app
import { Text, View } from 'react-native'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import Svg, { Circle } from 'react-native-svg'
import { create } from 'zustand'

// The reference page for the benchmark: the libraries of the app's first screen, and five almost
// empty tabs. It has no fonts, session or service.

const Tab = createBottomTabNavigator()
const Stack = createNativeStackNavigator()
/**
 * The count never changes. The store is here so that creating it and reading from it are measured,
 * too.
 */
const useCount = create<{ count: number }>()(() => ({ count: 0 }))
// Starts a storage access while the module loads. Nothing waits for the result.
void AsyncStorage.getItem('count')

/**
 * The image has no source, so it adds the component's cost but no download.
 */
function Empty() {
  return (
    <View>
      <Text>{useCount((state) => state.count)}</Text>
      <Image style={{ width: 10, height: 10 }} />
      <LinearGradient colors={['#fff', '#000']} style={{ height: 10 }} />
    </View>
  )
}

/**
 * Defined outside Tabs, so it stays the same component when the tabs render again.
 */
const TabIcon = () => (
  <Svg width={22} height={22}>
    <Circle cx={11} cy={11} r={10} />
  </Svg>
)

/**
 * The test IDs follow from the names. serveBarePage's users wait for "tab-assets", so that name
 * must stay in line with BARE_PAGE_TAB.
 */
function Tabs() {
  return (
    <Tab.Navigator screenOptions={{ headerShown: false, tabBarIcon: TabIcon }}>
      {['home', 'market', 'trade', 'discover', 'assets'].map((name) => (
        <Tab.Screen
          key={name}
          name={name}
          component={Empty}
          options={{ tabBarButtonTestID: `tab-${name}` }}
        />
      ))}
    </Tab.Navigator>
  )
}

const BareTabs = () => (
  <SafeAreaProvider>
    <NavigationContainer>
      <Stack.Navigator screenOptions={{ headerShown: false }}>
        <Stack.Screen name="Tabs" component={Tabs} />
      </Stack.Navigator>
    </NavigationContainer>
  </SafeAreaProvider>
)

/**
 * Imports the list library only when the rows are shown, so the start of the tabs doesn't run it.
 * ?rows=3 gives "Row 1" to "Row 3", and a query without rows gives an empty list.
 */
const Rows = lazy(async () => {
  const { FlashList } = await import('@shopify/flash-list')
  const count = Number(new URLSearchParams(location.search).get('rows'))
  const rows = Array.from({ length: count }, (_, index) => `Row ${index + 1}`)
  const row = ({ item }: { item: string }) => <Text style={{ height: 66 }}>{item}</Text>
  return { default: () => <FlashList data={rows} renderItem={row} /> }
})

/**
 * Filling the screen gives the list a limited height, which it needs to render only the rows in
 * view.
 */
const BareRows = () => (
  <View style={{ position: 'absolute', inset: 0 }}>
    <Suspense>
      <Rows />
    </Suspense>
  </View>
)

registerRootComponent(location.search ? BareRows : BareTabs)
