/** Remembers a text for as long as the app's window is there, even if it is loaded anew. */
export type TabMemory = {
  read(name: string): string | null
  /** Null forgets it. */
  write(name: string, text: string | null): void
}
