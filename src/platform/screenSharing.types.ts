/** What this device can show others of itself, and whether the sounds of its apps go along. */
export type ScreenSharing = { screen: boolean; sound: boolean }
