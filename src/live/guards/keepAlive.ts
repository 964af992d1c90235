import { AppState } from 'react-native'
import { translate, useI18n } from '../../i18n/i18n'
import { foregroundService } from '../../platform/foregroundService'

let running: { title: string; mic: boolean } | null = null

export function liveKeepAliveStart(room: { title?: string; mic: boolean }): void {
  // Android starts a foreground service only for the app on screen.
  if (!foregroundService || AppState.currentState !== 'active') return
  const { mic } = room
  const title = room.title?.trim() ?? ''
  if (running?.mic === mic && running.title === title) return

  const { lang } = useI18n.getState()
  const text = mic ? '你在麦上,切到后台也能继续说话' : '切到后台也会继续收听'
  try {
    const started = foregroundService.start({
      title: title || translate(lang, '你正在直播间中'),
      text: translate(lang, text),
      channelName: translate(lang, '直播间连接'),
      mic,
    })
    if (started) running = { title, mic }
  } catch {
    // The room continues while the app is on screen.
  }
}

export function liveKeepAliveStop(): void {
  running = null
  try {
    foregroundService?.stop()
  } catch {
    // The service had already ended.
  }
}
