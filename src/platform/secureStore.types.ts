/** Stores small secrets permanently. Names consist of letters, digits, ".", "-" and "_". */
export type SecureStore = {
  get(name: string): Promise<string | null>
  set(name: string, value: string): Promise<void>
  remove(name: string): Promise<void>
}
