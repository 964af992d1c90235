import { CommonActions } from '@react-navigation/native'
import type { NativeStackNavigationProp } from '@react-navigation/native-stack'
import { Im } from '../../../api/im'
import type { RouteParams } from '../../../navigation/routes'
import { useChat } from '../../store/useChat'

type Route = { name: string; params?: object }

/** The open screens without those of the group, and the chats on top. */
export function routesWithout<T extends Route>(routes: readonly T[], convId: number) {
  const left = routes.filter(
    ({ params }) => !params || !('convId' in params) || params.convId !== convId,
  )
  const top = left.at(-1)?.name
  return top === 'ConversationList' ? left : [...left, { name: 'ConversationList' }]
}

/** Leaves the group and its screens: the way back must not lead into it again. */
export async function leaveGroup(
  convId: number,
  navigation: NativeStackNavigationProp<RouteParams>,
) {
  await Im.leave(convId).catch((error) => {
    if (error.status !== 404) throw error // else the answer to an earlier try got lost
  })
  await useChat.getState().loadConversations()
  navigation.dispatch((state) => {
    const routes = routesWithout(state.routes, convId)
    return CommonActions.reset({ ...state, routes, index: routes.length - 1 })
  })
}
