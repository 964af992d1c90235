import { requireOptionalNativeModule } from 'expo'
import { AppState } from 'react-native'
import { translate, useI18n } from '../../i18n/i18n'

/** The app's own Android module: its notice keeps the room's sound running in the background. */
type KeepAliveModule = {
  start(title: string, text: string, channelName: string, mic: boolean): Promise<boolean> | boolean
  stop(): Promise<void> | void
}

const service = requireOptionalNativeModule<KeepAliveModule>('vx-live-keepalive')

let running: { title: string; mic: boolean } | null = null

export async function liveKeepAliveStart(room: { title?: string; mic: boolean }): Promise<void> {
  // The system refuses such a service to an app that is not in front.
  if (!service || AppState.currentState !== 'active') return
  const { mic } = room
  const title = room.title?.trim() ?? ''
  if (running?.mic === mic && running.title === title) return

  const { lang } = useI18n.getState()
  const text = mic ? '你在麦上,切到后台也能继续说话' : '切到后台也会继续收听'
  try {
    const started = await service.start(
      title || translate(lang, '你正在直播间中'),
      translate(lang, text),
      translate(lang, '直播间连接'),
      mic,
    )
    if (started) running = { title, mic }
  } catch {
    // The room goes on as long as the app is in front.
  }
}

export async function liveKeepAliveStop(): Promise<void> {
  running = null
  try {
    await service?.stop()
  } catch {
    // It had ended already.
  }
}
