import type { UserBrief } from '../../api/social'

type Named = Pick<UserBrief, 'handle' | 'displayName'>

export const nameOf = ({ displayName, handle }: Named): string =>
  displayName?.trim() || `@${handle}`

/**
 * What stands under a name. Names and pictures can be copied; the handle, which is added where the name
 * is not the handle already, can not.
 */
export const aboutPerson = ({ displayName, handle }: Named, about?: string): string =>
  [displayName?.trim() && handle && `@${handle}`, about].filter(Boolean).join(' · ')
