import { RecordingPresets, requestRecordingPermissionsAsync, useAudioRecorder } from 'expo-audio'
import { useEffect, useRef, useState } from 'react'
import { AppState } from 'react-native'
import { useT } from '../../i18n/i18n'
import { getLiveVoice } from '../../live/voice/voiceEngine'
import { localFiles } from '../../platform/localFiles'
import { showMessage } from '../../ui/dialogs'
import { applyChatAudioMode } from './chatAudioMode'

const MAX_DURATION_MS = 60_000
/** A tap is no message. */
const MIN_DURATION_MS = 500
const SMALLEST_BYTES = 200

/** Records while a button is held: `start` when it is pressed, `stop` when it is let go. */
export function useVoiceRecorder(onRecorded: (uri: string, durationMs: number) => void) {
  const t = useT()
  const recorder = useAudioRecorder(RecordingPresets.HIGH_QUALITY)
  const [recording, setRecording] = useState(false)
  /** Settles with the time at which the recording began, or null when it did not. */
  const begun = useRef<Promise<number | null> | null>(null)
  const limit = useRef<ReturnType<typeof setTimeout>>(undefined)

  async function begin(): Promise<number | null> {
    try {
      const { granted } = await requestRecordingPermissionsAsync()
      if (!granted) {
        void showMessage(t('需要麦克风权限'), t('请在系统设置里开启麦克风'))
        return null
      }
      await applyChatAudioMode(true)
      await recorder.prepareToRecordAsync()
      recorder.record()
      setRecording(true)
      return Date.now()
    } catch {
      return null
    }
  }

  async function start() {
    if (begun.current) return
    const mine = begin()
    begun.current = mine
    silenceLive()
    if ((await mine) !== null) {
      if (begun.current === mine) limit.current = setTimeout(stop, MAX_DURATION_MS)
    } else {
      begun.current = null
      silenceLive()
    }
  }

  /** What is said into a message is not for the live room that the user is in. */
  const silenceLive = () => getLiveVoice().setSilent('recording', begun.current !== null)

  /** Ends the recording; null when none ran. */
  async function end(): Promise<number | null> {
    // Whoever lets go while the permission is still being asked for ends what begins afterwards.
    const startedAt = await begun.current
    clearTimeout(limit.current)
    if (startedAt === null || !begun.current) return null
    begun.current = null
    setRecording(false)
    const durationMs = Date.now() - startedAt
    await recorder.stop().finally(silenceLive)
    await applyChatAudioMode(false)
    return durationMs
  }

  async function stop() {
    const failed = (reason: string) => void showMessage(t('发送失败'), t(reason))
    try {
      const durationMs = await end()
      // Whoever turned to another app let go without wanting to send.
      const isAway = AppState.currentState !== 'active'
      if (durationMs === null || durationMs < MIN_DURATION_MS || isAway) return
      const { uri } = recorder
      if (!uri) return failed('录音未生成,请重试')
      if (((await localFiles.sizeOf(uri)) ?? 0) < SMALLEST_BYTES) {
        return failed('录音读取失败,请重试')
      }
      onRecorded(uri, durationMs)
    } catch {
      failed('语音发送失败,请重试')
    }
  }

  const endLatest = useRef(end)
  endLatest.current = end
  // Nothing is recorded, and nothing sent, once the screen or the app is gone.
  useEffect(() => {
    const drop = () => void endLatest.current().catch(() => {})
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'background') drop()
    })
    return () => {
      subscription.remove()
      drop()
    }
  }, [])

  return { recording, start, stop }
}
