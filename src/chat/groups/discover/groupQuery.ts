const INVITE = /\/g\/([a-z0-9]{4,16})/i

/** Returns the search text. For an invite link that is its code. */
export function groupQuery(text: string): string {
  const query = text.trim()
  return query.match(INVITE)?.[1] ?? query
}
