/*
 * Runs React Navigation's own stack router with the override laid over it, to check that
 * navigating to Tabs goes back instead of pushing.
 */
import { CommonActions, StackRouter } from '@react-navigation/native'
import { expect, test } from 'vitest'
import { oneSetOfTabs } from './oneSetOfTabs'

test('opening a tab from a screen above returns to the tabs', () => {
  const options = { routeNames: ['Tabs', 'Settings'], routeParamList: {}, routeGetIdList: {} }
  const original = StackRouter({})
  const router = { ...original, ...oneSetOfTabs(original as never) }
  const open = (state: ReturnType<typeof original.getInitialState>, name: string) =>
    router.getStateForAction(state as never, CommonActions.navigate(name), options) as typeof state

  const start = original.getInitialState(options)
  const above = open(start, 'Settings')
  expect(above.routes.map(({ name }) => name)).toEqual(['Tabs', 'Settings'])
  // The key tells the original tabs from a new set, and matching an array also checks its length.
  expect(open(above, 'Tabs').routes).toMatchObject([{ key: start.routes[0]?.key }])
})
