import { CommonActions } from '@react-navigation/native'
import type { NativeStackNavigationProp } from '@react-navigation/native-stack'
import { Im } from '../../../api/im'
import type { RouteParams } from '../../../navigation/routes'
import { useChat } from '../../store/useChat'

type Route = { name: string; params?: object }

/** Removes the screens of the group from the stack, and puts the chat list on top. */
export function routesWithout<T extends Route>(routes: readonly T[], convId: number) {
  const left = routes.filter(
    ({ params }) => !params || !('convId' in params) || params.convId !== convId,
  )
  const top = left.at(-1)?.name
  return top === 'ConversationList' ? left : [...left, { name: 'ConversationList' }]
}

/** Leaves the group and closes its screens, so that Back does not return to it. */
export async function leaveGroup(
  convId: number,
  navigation: NativeStackNavigationProp<RouteParams>,
) {
  await Im.leave(convId).catch((error) => {
    if (error.status !== 404) throw error // 404: already left, and the response was lost
  })
  await useChat.getState().loadConversations()
  navigation.dispatch((state) => {
    const routes = routesWithout(state.routes, convId)
    return CommonActions.reset({ ...state, routes, index: routes.length - 1 })
  })
}
