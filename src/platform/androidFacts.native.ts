import { type NativeModule, requireOptionalNativeModule } from 'expo'

/** A page asks for the camera or microphone. */
export type PageQuestion = {
  question: number
  origin: string
  camera: boolean
  microphone: boolean
}

/** The native module in `modules/`, which exists only on Android. */
declare class AndroidFacts extends NativeModule<{ pageAsks(requestId: PageQuestion): void }> {
  /** Returns the link that opened the app, but only once. */
  takeLink(): string | null
  nameOf(address: string): string | null
  answerPage(requestId: number, isAllowed: boolean): Promise<void>
}

export const androidFacts = requireOptionalNativeModule<AndroidFacts>('vx-android')
