/*
 * Runs stackRules over React Navigation's own stack router, starting from a stack of Tabs,
 * Settings and Send.
 */
import { CommonActions, StackActions, StackRouter } from '@react-navigation/native'
import { expect, test } from 'vitest'
import { stackRules } from './stackRules'

const options = { routeNames: ['Tabs', 'Send', 'Settings'], routeParamList: {}, routeGetIdList: {} }
const original = StackRouter({})
/**
 * Only getStateForAction is replaced; the rest stays original.
 */
const router = { ...original, ...stackRules(original as never) }
type State = ReturnType<typeof original.getInitialState>
const after = (state: State, action: object) =>
  router.getStateForAction(state as never, action as never, options) as State
const names = ({ routes }: State) => routes.map(({ name }) => name)

const start = original.getInitialState(options)
const tabs = start.routes[0]?.key
const settings = after(start, CommonActions.navigate('Settings'))
const send = after(settings, CommonActions.navigate('Send'))

test('opening a tab from a screen above returns to the tabs', () => {
  expect(names(send)).toEqual(['Tabs', 'Settings', 'Send'])
  // The same key proves that these are the first tabs, not a new set.
  expect(after(send, CommonActions.navigate('Tabs')).routes).toMatchObject([{ key: tabs }])
})

test.each([
  ['back', CommonActions.goBack(), ['Tabs', 'Settings'], ['Tabs', 'Send']],
  ['replace', StackActions.replace('Tabs'), ['Tabs', 'Settings', 'Tabs'], ['Tabs', 'Tabs', 'Send']],
])('%s concerns the screen that asks, and nothing once that is gone', (_, action, top, covered) => {
  // Takes the key from send, so the action still names that screen after it has left the stack.
  const actionFrom = (by: number) => ({ ...action, source: send.routes[by]?.key })
  const left = after(send, actionFrom(2))
  expect(names(left)).toEqual(top)
  // Repeats the action as a double tap would. The very same state object must come back.
  expect(after(left, actionFrom(2))).toBe(left)
  // Settings is covered by Send here, and Send must stay.
  expect(names(after(send, actionFrom(1)))).toEqual(covered)
})
