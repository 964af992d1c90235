import type { NavigationAction, Router, StackNavigationState } from '@react-navigation/native'
import type { RouteParams } from '../navigation/routes'

type StackRouter = Router<StackNavigationState<RouteParams>, NavigationAction>

/**
 * There is one set of tabs: opening one of them leaves the screens above, wherever it is asked for.
 * The navigator alone would put a second set on top.
 */
export function oneSetOfTabs(original: StackRouter): Pick<StackRouter, 'getStateForAction'> {
  return {
    getStateForAction(state, action, options) {
      const { payload } = action as { payload?: { name?: string } }
      const toTabs = action.type === 'NAVIGATE' && payload?.name === 'Tabs'
      const asked = toTabs ? { ...action, payload: { ...payload, pop: true } } : action
      return original.getStateForAction(state, asked, options)
    },
  }
}
