import { createNavigationContainerRef } from '@react-navigation/native'

/** Opens screens from outside a screen. Ask `isReady()` first. */
export const navigationRef = createNavigationContainerRef<ReactNavigation.RootParamList>()
