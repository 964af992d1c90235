import { setAudioModeAsync } from 'expo-audio'
import { useLive } from '../../live/useLive'

/** The user is in a live room, whose sound must go on. */
export const inLiveSession = () => useLive.getState().room !== null

/**
 * Prepares the phone for playing or recording in a chat. In a live room the chat joins its sound
 * instead of taking it over. It never fails: without the mode there may still be sound.
 */
export async function applyChatAudioMode(allowsRecording: boolean): Promise<void> {
  const live = inLiveSession()
  await setAudioModeAsync({
    playsInSilentMode: true,
    allowsRecording: allowsRecording || live,
    interruptionMode: live ? 'mixWithOthers' : 'doNotMix',
    shouldPlayInBackground: live,
    shouldRouteThroughEarpiece: false,
  }).catch(() => {})
}
