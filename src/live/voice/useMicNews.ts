import { useEffect, useEffectEvent } from 'react'
import { useT } from '../../i18n/i18n'
import { toast } from '../../ui/toast'
import { micNews } from '../store/speaking'
import type { LiveFields } from '../store/state'
import { useLive } from '../useLive'

const SHOWN_MS = 3000

/**
 * Tells on every screen what others did to my microphone. Only a line passes by: no manager of a
 * room can put a question over what somebody does elsewhere.
 */
export function useMicNews(isRoomInFront: boolean) {
  const t = useT()
  const tell = useEffectEvent((now: LiveFields, before: LiveFields) => {
    const isAsked = now.question === 'seated' && before.question !== 'seated'
    const news = micNews(now, before)
    if (news) toast(t(news), SHOWN_MS)
    else if (isAsked && !isRoomInFront) toast(t('你已在麦上,回到直播间可以打开麦克风'), SHOWN_MS)
  })
  useEffect(() => useLive.subscribe((now, before) => tell(now, before)), [])
}
