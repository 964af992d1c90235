import type { ComponentType } from 'react'
import { PeopleScreen } from '../chat/people/PeopleScreen'

/**
 * Wraps a screen that needs an account. Guests who open it through a link can sign in there, and then
 * see its content.
 */
export function withSignIn<Props extends object>(
  Screen: ComponentType<Props>,
  title: string,
  invitation?: string,
  Greeting?: ComponentType,
) {
  return function MembersOnly(props: Props) {
    return (
      <PeopleScreen
        title={title}
        invitation={invitation}
        greeting={Greeting && <Greeting />}
        withHeader
      >
        <Screen {...props} />
      </PeopleScreen>
    )
  }
}
