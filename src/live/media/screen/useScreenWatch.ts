import { useEffect, useRef, useState } from 'react'
import { AppState } from 'react-native'
import { beginScreenWatch, endScreenWatch } from '../../store/screenWatch'
import { getLiveVoice } from '../../voice/voiceEngine'

type Watch = {
  uid: number
  /** Registers this device as a viewer. Leave it out if it already is one. */
  place?: { code: string; shareId: number }
  /** The maximum number of viewers is reached. */
  onRefused?: () => void
}

/** Receives a shared screen only while it is visible, to save data. */
export function useScreenWatch({ uid, place, onRefused }: Watch): void {
  const isInFront = useIsInFront()
  const refused = useRef(onRefused)
  refused.current = onRefused
  const { code, shareId } = place ?? {}

  useEffect(() => {
    if (!isInFront || !(uid > 0)) return
    let hasEnded = false
    let isWatching = false
    const watch = () => {
      isWatching = true
      getLiveVoice().watchScreen(uid, true)
    }
    const hasPlace = !!code && !!shareId
    if (hasPlace) {
      void beginScreenWatch(code, shareId, uid).then((answer) => {
        if (hasEnded) return
        if (answer === 'full') refused.current?.()
        else watch()
      })
    } else {
      watch()
    }
    return () => {
      hasEnded = true
      if (hasPlace) endScreenWatch()
      if (isWatching) getLiveVoice().watchScreen(uid, false)
    }
  }, [isInFront, uid, code, shareId])
}

function useIsInFront(): boolean {
  const [state, setState] = useState(AppState.currentState)
  useEffect(() => {
    const subscription = AppState.addEventListener('change', setState)
    return () => subscription.remove()
  }, [])
  return state === 'active'
}
