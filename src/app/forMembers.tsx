import type { ComponentType } from 'react'
import { OwnScreen } from '../chat/people/OwnScreen'

/**
 * A screen that says nothing without an account. Whoever follows a link to it signs in right there
 * and then sees what the link promised.
 */
export function forMembers<Props extends object>(
  Screen: ComponentType<Props>,
  title: string,
  invitation?: string,
  Greeting?: ComponentType,
) {
  return function MembersOnly(props: Props) {
    return (
      <OwnScreen
        title={title}
        invitation={invitation}
        greeting={Greeting && <Greeting />}
        withHeader
      >
        <Screen {...props} />
      </OwnScreen>
    )
  }
}
