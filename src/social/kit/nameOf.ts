import type { UserBrief } from '../../api/social'

type Named = Pick<UserBrief, 'handle' | 'displayName'>

export const nameOf = ({ displayName, handle }: Named): string =>
  displayName?.trim() || `@${handle}`

/**
 * Returns the handle to show below a name, unless the name already is the handle. Names and pictures can be
 * copied, handles can't.
 */
export const aboutPerson = ({ displayName, handle }: Named, about?: string): string =>
  [displayName?.trim() && handle && `@${handle}`, about].filter(Boolean).join(' · ')
