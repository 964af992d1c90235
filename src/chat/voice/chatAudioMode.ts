import { setAudioModeAsync } from 'expo-audio'
import { useLive } from '../../live/useLive'

/** Returns whether the user is in a live room, which must stay audible. */
export const inLiveSession = () => useLive.getState().room !== null

/**
 * Sets the audio mode for playing or recording in a chat, mixed with a live room. Never throws, because
 * audio may also work without it.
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
