import * as Application from 'expo-application'
import app from '../../app.json'

export const versionName = (): string => Application.nativeApplicationVersion ?? app.expo.version

/** Returns the build number. In browsers, that of the phone builds. */
export function buildNumber(): number | null {
  const sources = [Application.nativeBuildVersion, app.expo.android.versionCode]
  return sources.map(Number).find((number) => Number.isInteger(number) && number > 0) ?? null
}
