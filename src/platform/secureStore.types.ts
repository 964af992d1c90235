/** Small secrets that outlive the app's process. Names hold letters, digits, ".", "-" and "_" only. */
export type SecureStore = {
  get(name: string): Promise<string | null>
  set(name: string, value: string): Promise<void>
  remove(name: string): Promise<void>
}
