import type { NavigationAction, Router, StackNavigationState } from '@react-navigation/native'
import type { RouteParams } from '../navigation/routes'

type StackState = StackNavigationState<RouteParams>
type StackRouter = Router<StackState, NavigationAction>

/** What a screen does to itself. */
const OWN = ['GO_BACK', 'POP', 'POP_TO', 'REPLACE']

/** The screen of this stack that asks, itself or through one of its tabs. */
const askerOf = ({ routes }: StackState, source: string) =>
  routes.find(({ key, state }) => key === source || state?.routes.some((tab) => tab.key === source))

/** How this app's stack differs from the navigator's own. */
export function stackRules(original: StackRouter): Pick<StackRouter, 'getStateForAction'> {
  return {
    getStateForAction(state, action, options) {
      const { type, source, target } = action
      if (source && !target && OWN.includes(type)) {
        // The navigator would take whichever screen is on top: at a second tap on "back", or at an
        // answer for which the user did not wait, that is another one.
        const asker = askerOf(state, source)
        if (!asker) return state
        const own = { ...action, source: asker.key, target: state.key }
        return original.getStateForAction(state, own, options)
      }

      // There is one set of tabs: opening one of them leaves the screens above, wherever it is asked
      // for. The navigator would put a second set on top.
      const { payload } = action as { payload?: { name?: string } }
      const toTabs = type === 'NAVIGATE' && payload?.name === 'Tabs'
      const asked = toTabs ? { ...action, payload: { ...payload, pop: true } } : action
      return original.getStateForAction(state, asked, options)
    },
  }
}
