import type { UserBrief } from '../../api/social'

type Named = Pick<UserBrief, 'handle' | 'displayName'>

export const nameOf = ({ displayName, handle }: Named): string =>
  displayName?.trim() || `@${handle}`

/** What a user's drawn avatar grows from. */
export const seedOf = ({ userId, handle }: Pick<UserBrief, 'userId' | 'handle'>): string =>
  String(userId || handle)
