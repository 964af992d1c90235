import { type NativeModule, requireOptionalNativeModule } from 'expo'

/** A page wants to see or hear the user. */
export type PageQuestion = {
  question: number
  origin: string
  camera: boolean
  microphone: boolean
}

/** The app's own module, for what only Android needs to be asked. */
declare class AndroidFacts extends NativeModule<{ pageAsks(question: PageQuestion): void }> {
  /** The link of a new tap, once. */
  takeLink(): string | null
  nameOf(address: string): string | null
  answerPage(question: number, isAllowed: boolean): Promise<void>
}

export const androidFacts = requireOptionalNativeModule<AndroidFacts>('vx-android')
