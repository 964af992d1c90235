const INVITE = /\/g\/([a-z0-9]{4,16})/i

/** What to look for: of an invite link only the code counts. */
export function groupQuery(text: string): string {
  const words = text.trim()
  return words.match(INVITE)?.[1] ?? words
}
