import type { UserBrief } from '../../api/social'

type Named = Pick<UserBrief, 'handle' | 'displayName'>

export const nameOf = ({ displayName, handle }: Named): string =>
  displayName?.trim() || `@${handle}`
