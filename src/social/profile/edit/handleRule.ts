/** Removes characters that a handle can't contain. */
export const handleChars = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9_]/g, '')
    .slice(0, 32)

export const isHandle = (text: string): boolean => /^[a-z0-9_]{3,32}$/.test(text)
