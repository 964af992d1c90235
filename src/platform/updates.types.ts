/** What the running build was made for. */
export type System = 'Android' | 'iOS' | 'Web'

export type FoundUpdate = { criticalIndex: number }

/** New script code for the installed app. */
export type Ota = {
  enabled: boolean
  /** How much the running code mends; a found update with more asks for a restart. */
  criticalIndex: number
  check(): Promise<FoundUpdate | null>
  fetch(): Promise<void>
}
