import type { UserBrief } from '../../api/social'

/** What a person is called; empty for one who has no name at all. */
export const personName = ({ displayName, handle }: Partial<UserBrief>): string =>
  displayName || (handle ? `@${handle}` : '')
