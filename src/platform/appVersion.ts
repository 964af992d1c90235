import * as Application from 'expo-application'
import app from '../../app.json'

export const versionName = (): string => Application.nativeApplicationVersion ?? app.expo.version

/** The installed build's number. A browser build has the one that phones would get. */
export function buildNumber(): number | null {
  const sources = [Application.nativeBuildVersion, app.expo.android.versionCode]
  return sources.map(Number).find((number) => Number.isInteger(number) && number > 0) ?? null
}
