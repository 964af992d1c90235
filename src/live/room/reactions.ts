/** Thumbs up, heart, applause, fire, party. The service accepts no others, because muted guests can react. */
export const REACTIONS = [
  '\u{1F44D}',
  '\u2764\uFE0F',
  '\u{1F44F}',
  '\u{1F525}',
  '\u{1F389}',
] as const
