/** The platform of the running build. */
export type System = 'Android' | 'iOS' | 'Web'

export type FoundUpdate = { criticalIndex: number }

/** An over-the-air update. */
export type Ota = {
  enabled: boolean
  /** The index of the running code. An update with a higher index asks for a restart. */
  criticalIndex: number
  check(): Promise<FoundUpdate | null>
  fetch(): Promise<void>
}
