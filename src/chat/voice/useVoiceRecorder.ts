import {
  type AudioRecorder,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  useAudioRecorder,
} from 'expo-audio'
import { useEffect, useRef, useState } from 'react'
import { AppState } from 'react-native'
import { useT } from '../../i18n/i18n'
import { getLiveVoice } from '../../live/voice/voiceEngine'
import { localFiles } from '../../platform/localFiles'
import { showMessage } from '../../ui/dialogs'
import { toast } from '../../ui/toast'
import { applyChatAudioMode } from './chatAudioMode'

const MAX_DURATION_MS = 60_000
const MIN_DURATION_MS = 500
const MIN_BYTES = 200

/** Records while a button is held: call `start` when it is pressed and `stop` when it is released. */
export function useVoiceRecorder(onRecorded: (uri: string, durationMs: number) => void) {
  const t = useT()
  const recorder: AudioRecorder = useAudioRecorder(RecordingPresets.HIGH_QUALITY)
  const [recording, setRecording] = useState(false)
  /**
   * Preparing takes up to two seconds, so it starts before the button is pressed. Resolves to false if
   * the microphone can't be used.
   */
  const prepared = useRef<Promise<boolean> | null>(null)
  /** Resolves to the start time of the recording, or to null if it failed. */
  const started = useRef<Promise<number | null> | null>(null)
  const limit = useRef<ReturnType<typeof setTimeout>>(undefined)

  async function prepare(): Promise<boolean> {
    try {
      const { granted } = await requestRecordingPermissionsAsync()
      if (!granted) {
        void showMessage(t('需要麦克风权限'), t('请在系统设置里开启麦克风'))
        return false
      }
      await applyChatAudioMode(true)
      // Without options, iOS overwrites the last recording, which may not be sent yet.
      await recorder.prepareToRecordAsync(RecordingPresets.HIGH_QUALITY)
      return true
    } catch {
      return false
    }
  }

  /** Browsers keep the microphone open until a recording has stopped. */
  async function release() {
    const isReady = await prepared.current
    if (!isReady || !prepared.current) return
    prepared.current = null
    recorder.record()
    await recorder.stop()
    await applyChatAudioMode(false)
  }

  async function startRecorder(): Promise<number | null> {
    try {
      const isReady = await (prepared.current ?? prepare())
      prepared.current = null
      if (!isReady) return null
      recorder.record()
      setRecording(true)
      return Date.now()
    } catch {
      return null
    }
  }

  async function start() {
    if (started.current) return
    const attempt = startRecorder()
    started.current = attempt
    updateLiveMute()
    if ((await attempt) !== null) {
      if (started.current === attempt) limit.current = setTimeout(stop, MAX_DURATION_MS)
    } else {
      started.current = null
      updateLiveMute()
    }
  }

  /** Mutes the user in a live room while a voice message is recorded. */
  const updateLiveMute = () => getLiveVoice().setSilent('recording', started.current !== null)

  /** Ends the recording and returns its length, or null if none ran. */
  async function end(): Promise<number | null> {
    // The button may be released while the permission is still being requested.
    const startedAt = await started.current
    clearTimeout(limit.current)
    if (startedAt === null || !started.current) return null
    started.current = null
    setRecording(false)
    const durationMs = Date.now() - startedAt
    await recorder.stop().finally(updateLiveMute)
    await applyChatAudioMode(false)
    return durationMs
  }

  async function stop() {
    const failed = (reason: string) => void showMessage(t('发送失败'), t(reason))
    try {
      const durationMs = await end()
      // Switching to another app also releases the button, but not to send.
      if (durationMs === null || AppState.currentState !== 'active') return
      if (durationMs < MIN_DURATION_MS) return toast(t('时间太短,没有发送'))
      const { uri } = recorder
      if (!uri) return failed('录音未生成,请重试')
      if (((await localFiles.sizeOf(uri)) ?? 0) < MIN_BYTES) {
        return failed('录音读取失败,请重试')
      }
      onRecorded(uri, durationMs)
    } catch {
      failed('语音发送失败,请重试')
    }
  }

  const discard = useRef(() => {})
  discard.current = () => {
    // A recording that has already ended needs no cleanup.
    end()
      .then(release)
      .catch(() => {})
  }
  // Leaving the screen or the app discards the recording.
  useEffect(() => {
    prepared.current = prepare()
    const drop = () => discard.current()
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
