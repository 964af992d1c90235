export type DeviceAuthSupport = {
  /** The device can read a fingerprint or a face. */
  hardware: boolean
  /** A fingerprint or a face is enrolled. */
  enrolled: boolean
  /** Any screen lock is set: a biometric or a passcode. */
  secured: boolean
  kinds: ('face' | 'fingerprint')[]
}

export type DeviceAuth = {
  /**
   * Asks for fingerprint, face or passcode. Fails with an error whose message is the platform's
   * code, such as "user_cancel". The reason arrives translated.
   */
  authenticate(reason: string): Promise<void>
  deviceAuthSupport(): Promise<DeviceAuthSupport>
}
