/*
 * Assembles the app's root: one native stack built from the screens table, with overlays mounted
 * beside it inside the navigation container. Those overlays, including the live room component,
 * stay mounted while the stack changes screens. Waiting links are opened once the container is
 * ready, and the code of further screens is preloaded after the first mount.
 */
import { DefaultTheme, NavigationContainer } from '@react-navigation/native'
import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { type ComponentType, useEffect, useState } from 'react'
import { useCanInterrupt } from '../account/useCanInterrupt'
import { savedRoom } from '../live/savedRoom'
import { MediaPickerHost } from '../media/MediaPickerHost'
import { preloadScreens } from '../navigation/lazyScreen'
import { navigationRef } from '../navigation/navigationRef'
import type { RouteName, RouteParams } from '../navigation/routes'
import { useBackGesture } from '../platform/backGesture'
import { useSharedElsewhere } from '../platform/otherWindows'
import { ScreenFocus } from '../platform/screenFocus'
import { whenIdle } from '../platform/whenIdle'
import { ScreenLayout } from '../ui/ScreenFrame'
import { SecretCover } from '../ui/SecretCover'
import { color } from '../ui/theme'
import { nextScreens, screens } from './screens'
import { stackRules } from './stackRules'
import { useIncomingLinks } from './useIncomingLinks'

const Stack = createNativeStackNavigator<RouteParams>()

const { bg, surface, text, border, primary } = color
const navigationTheme = {
  ...DefaultTheme,
  colors: { ...DefaultTheme.colors, background: bg, card: surface, text, border, primary },
}

/** Loads the code of live rooms when the first one opens, or if the user was in one before a reload. */
function CurrentRoom() {
  const [routeName, setRouteName] = useState<string>()
  const [LiveFloatMount, setLiveFloatMount] = useState<ComponentType<{ routeName?: string }>>()
  useEffect(
    () =>
      navigationRef.addListener('state', () => setRouteName(navigationRef.getCurrentRoute()?.name)),
    [],
  )
  useEffect(() => {
    // The component is loaded once and then stays mounted, so later route changes only pass it a
    // new name.
    if (LiveFloatMount) return
    const load = async () => {
      // The live room is wanted at once, so its route skips the wait. Elsewhere the load waits for
      // an idle moment and then goes ahead only if a saved room is found.
      if (routeName !== 'LiveRoom') await whenIdle()
      if (routeName !== 'LiveRoom' && !savedRoom.read()) return
      const loaded = await import('./LiveFloatMount')
      // The component is wrapped in an arrow function because React would call a bare function as
      // a state updater and store its result.
      setLiveFloatMount(() => loaded.LiveFloatMount)
    }
    load().catch(() => {}) // The next change of the route tries again.
  }, [LiveFloatMount, routeName])
  return LiveFloatMount && <LiveFloatMount routeName={routeName} />
}

type Id = (route: { params?: unknown }) => string | undefined

/**
 * Two routes with the same code count as the same screen, while a route without params yields
 * undefined and so has no id of its own.
 */
const byCode: Id = ({ params }) => (params as { code?: string } | undefined)?.code

/** The stack can contain several rooms or red packets, but each one only once. */
const idOf: { [name in RouteName]?: Id } = {
  LiveRoom: byCode,
  ClaimHongbao: byCode,
  // React Navigation wants a string id, so a convId of 7 would become '7'.
  ChatRoom: ({ params }) =>
    (params as Partial<RouteParams['ChatRoom']> | undefined)?.convId?.toString(),
}

export function RootNav() {
  const openWaitingLinks = useIncomingLinks()
  useEffect(() => {
    preloadScreens(nextScreens).catch(() => {}) // They load when they open.
  }, [])
  useBackGesture(() => {
    // Before the container is ready, or on the first screen, nothing is popped and the handler
    // reports false.
    if (!navigationRef.isReady() || !navigationRef.canGoBack()) return false
    navigationRef.goBack()
    return true
  })

  return (
    <ScreenFocus.Provider value={useCanInterrupt()}>
      <NavigationContainer
        ref={navigationRef}
        theme={navigationTheme}
        documentTitle={{ enabled: false }} // The screens' headers set the title.
        onReady={openWaitingLinks}
      >
        <Stack.Navigator
          UNSTABLE_router={stackRules}
          screenLayout={ScreenLayout}
          screenOptions={{
            headerShown: false,
            gestureEnabled: true,
            orientation: 'portrait',
            fullScreenGestureEnabled: true,
            contentStyle: { backgroundColor: bg },
          }}
        >
          {(Object.keys(screens) as RouteName[]).map((name) => (
            <Stack.Screen
              key={name}
              name={name}
              component={screens[name]}
              getId={idOf[name]}
              initialParams={name === 'Interactions' ? { mode: 'social' } : undefined}
            />
          ))}
        </Stack.Navigator>
        <CurrentRoom />
        <SecretCover isShared={useSharedElsewhere()} />
        <MediaPickerHost />
      </NavigationContainer>
    </ScreenFocus.Provider>
  )
}
