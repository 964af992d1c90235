import type { ComponentType } from 'react'
import { PeopleScreen } from '../chat/people/PeopleScreen'

/**
 * A screen that says nothing without an account. Whoever follows a link to it signs in right there
 * and then sees what the link promised.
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
