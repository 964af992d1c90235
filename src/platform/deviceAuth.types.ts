export type DeviceAuthSupport = {
  /** The device has a sensor for fingerprints or faces. */
  hardware: boolean
  /** A fingerprint or a face is enrolled. */
  enrolled: boolean
  /** Any screen lock is set: a biometric or a passcode. */
  secured: boolean
  kinds: ('face' | 'fingerprint')[]
}

export type DeviceAuth = {
  /**
   * Asks for fingerprint, face or passcode. Throws an error with the platform's code as its message, such
   * as "user_cancel". Takes a translated reason.
   */
  authenticate(reason: string): Promise<void>
  deviceAuthSupport(): Promise<DeviceAuthSupport>
}
