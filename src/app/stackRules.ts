import type { NavigationAction, Router, StackNavigationState } from '@react-navigation/native'
import type { RouteParams } from '../navigation/routes'

type StackState = StackNavigationState<RouteParams>
type StackRouter = Router<StackState, NavigationAction>

/** Actions that change the screen that dispatches them. */
const OWN = ['GO_BACK', 'POP', 'POP_TO', 'REPLACE']

/** Returns the screen that dispatched an action, itself or through one of its tabs. */
const sourceOf = ({ routes }: StackState, source: string) =>
  routes.find(({ key, state }) => key === source || state?.routes.some((tab) => tab.key === source))

/** Changes two rules of React Navigation's stack router. */
export function stackRules(original: StackRouter): Pick<StackRouter, 'getStateForAction'> {
  return {
    getStateForAction(state, action, options) {
      const { type, source, target } = action
      if (source && !target && OWN.includes(type)) {
        // The original router changes the top screen. That is a different one after a double tap on
        // Back, or if a response arrives after the user has left.
        const screen = sourceOf(state, source)
        if (!screen) return state
        const targeted = { ...action, source: screen.key, target: state.key }
        return original.getStateForAction(state, targeted, options)
      }

      // Opening a tab closes the screens above the tabs. The original router would push the tabs again.
      const { payload } = action as { payload?: { name?: string } }
      const toTabs = type === 'NAVIGATE' && payload?.name === 'Tabs'
      const adjusted = toTabs ? { ...action, payload: { ...payload, pop: true } } : action
      return original.getStateForAction(state, adjusted, options)
    },
  }
}
